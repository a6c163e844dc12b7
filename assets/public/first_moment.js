// Paints the window in the colours of the last visit until the app is loaded.
const look = /firstPaint=([^;]+)/.exec(document.cookie);
if (look) document.documentElement.style = decodeURIComponent(look[1]);

// Connects to the host meanwhile. What it says is kept for `connect_device.tsx`.
const key = new URLSearchParams(location.search).get('key') ?? localStorage.getItem('key') ?? '';
const [firstSocket, heardFirst] = [new WebSocket(`ws://${location.host}/?key=${key.split('.')[0]}`), []];
firstSocket.binaryType = 'arraybuffer';
firstSocket.onmessage = ({ data }) => heardFirst.push(data);
window.firstConnection = { socket: firstSocket, heard: heardFirst };

// A page that is loaded again finds the browser warm.
if (performance.getEntriesByType('navigation')[0]?.type !== 'reload') {
  new Worker('/warm_up.js', { name: document.documentElement.style.fontFamily || 'sans-serif' });
}

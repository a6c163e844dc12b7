// Paints the window in the colours of the last visit until the app is loaded.
const look = /firstPaint=([^;]+)/.exec(document.cookie);
if (look) document.documentElement.style = decodeURIComponent(look[1]);

// Connects to the host meanwhile. What it says is kept for `connect_device.tsx`.
const firstSocket = document.documentElement.dataset.device === 'browser' ? startWorker() : openSocket();
const heardFirst = [];
firstSocket.onmessage = ({ data }) => heardFirst.push(data);
window.firstConnection = { socket: firstSocket, heard: heardFirst };

// A page that is loaded again finds the browser warm.
if (performance.getEntriesByType('navigation')[0]?.type !== 'reload') {
  new Worker('/warm_up.js', { name: document.documentElement.style.fontFamily || 'sans-serif' });
}

function openSocket() {
  const key = new URLSearchParams(location.search).get('key') ?? localStorage.getItem('key') ?? '';
  const socket = new WebSocket(`ws://${location.host}/?key=${key.split('.')[0]}`);
  socket.binaryType = 'arraybuffer';
  return socket;
}

// On a phone there is no host. A worker has its place, and is spoken with as if it were one.
function startWorker() {
  const worker = new Worker('/phone/worker.js', { type: 'module' });
  const tellSight = () => worker.postMessage(document.hidden ? 'hidden' : 'shown');
  document.addEventListener('visibilitychange', tellSight);
  tellSight();
  return Object.assign(worker, {
    readyState: WebSocket.OPEN,
    send: message => worker.postMessage(message.buffer, [message.buffer]),
    close: () => worker.terminate(),
  });
}

// Paints the window in the colours of the last visit until the app is loaded.
const look = /firstPaint=([^;]+)/.exec(document.cookie);
if (look) document.documentElement.style = decodeURIComponent(look[1]);

// Paints the window in the colours of the last visit until the app is loaded.
const look = /firstPaint=([^;]+)/.exec(document.cookie);
if (look) document.documentElement.style = decodeURIComponent(look[1]);

fillGaps();
// Connects to the host while the app is being loaded. What the host says is kept for `connect_device.tsx`.
const firstSocket = document.documentElement.dataset.device === 'browser' ? startWorker() : openSocket();
// Nobody can take the place of a worker, so there is no countersign to wait for.
const heardFirst = firstSocket instanceof Worker ? [''] : [];
firstSocket.onmessage = ({ data }) => heardFirst.push(data);
window.firstConnection = { socket: firstSocket, heard: heardFirst };

// Warms the browser up. A page that is loaded again finds it warm.
if (performance.getEntriesByType('navigation')[0]?.type !== 'reload') {
  new Worker('/warm_up.js', { name: document.documentElement.style.fontFamily || 'sans-serif' });
}

function openSocket() {
  const key = new URLSearchParams(location.search).get('key') ?? localStorage.getItem('key') ?? '';
  const socket = new WebSocket(`ws://${location.host}/?key=${key.split('.')[0]}`);
  socket.binaryType = 'arraybuffer';
  return socket;
}

// Starts a worker in place of the host, which a phone does not have. It is spoken with as if it were one.
function startWorker() {
  const { version, sqlite } = document.documentElement.dataset;
  const lostPart = /imported module|module script|preload CSS/i;
  window.fetchSurely = fetchPart => untilFetched(fetchPart, lostPart);
  // When a script or sheet gets lost that the page itself names, only the whole page can be loaded again.
  const isPart = ({ target }) => target instanceof Element && target.matches('script, [rel=stylesheet]');
  addEventListener(
    'error',
    event => isPart(event) && document.readyState !== 'complete' && beginAnew(),
    true,
  );
  const name = `SQLite follows ${localStorage.getItem('shown')}`;
  const worker = new Worker(`/phone/worker.js?${version}`, { type: 'module', name });
  // Without a message, the worker's script was lost on its way. An error in it has one.
  worker.addEventListener('error', ({ message }) => message === undefined && beginAnew());
  // The worker says in plain text what the next page is to show: the user's own data, or examples.
  worker.addEventListener('message', event => {
    if (!event.isTrusted || typeof event.data !== 'string') return;
    localStorage.setItem('shown', event.data);
    event.stopImmediatePropagation();
  });
  // The worker's own script takes a while to load. At the first visit all lines are needed for the page, which asks for no
  // data yet.
  const drawn = new Promise(resolve => addEventListener('drawn', resolve, { once: true }));
  (look ? Promise.resolve() : drawn)
    .then(() => untilFetched(() => WebAssembly.compileStreaming(fetch(sqlite))))
    .catch(() => null)
    .then(program => worker.postMessage(program));
  // The service worker fetches all of the app, so that the next start needs no network. That can wait until this one is
  // there.
  void drawn.then(() => keepApp());
  const tellSight = () => worker.postMessage(document.hidden ? 'hidden' : 'shown');
  document.addEventListener('visibilitychange', tellSight);
  tellSight();
  return Object.assign(worker, {
    readyState: WebSocket.OPEN,
    send: message => worker.postMessage(message.buffer, [message.buffer]),
    close: () => worker.terminate(),
  });
}

// Installs the service worker. Half a minute without a network ends that. Nothing rings then while the app is closed,
// and this page may stay open for days: so it is begun anew, and goes on with what has come.
async function keepApp(pause = 60_000) {
  try {
    const register = async () => navigator.serviceWorker?.register('/service_worker.js');
    const registration = await untilFetched(register);
    const worker = registration?.installing;
    worker?.addEventListener('statechange', () => {
      const hasFailed = worker.state === 'redundant' && !registration.active;
      if (hasFailed) setTimeout(keepApp, pause, Math.min(2 * pause, 3_600_000));
    });
  } catch (error) {
    console.info(String(error));
  }
}

// Fetches a file. A phone's network may break for a moment: what was lost is fetched again as soon as the service
// answers.
async function untilFetched(fetchFile, lost = /fetch|load|network/i, triesLeft = 5) {
  try {
    return await fetchFile();
  } catch (error) {
    if (!lost.test(error.message) || triesLeft === 0) throw error;
    await untilReachable();
    return untilFetched(fetchFile, lost, triesLeft - 1);
  }
}

async function untilReachable() {
  for (let isReachable = false; !isReachable; ) {
    await new Promise(resolve => setTimeout(resolve, 1_000));
    isReachable = await fetch('/1.0/app/config', { cache: 'no-store' }).then(
      () => true,
      () => false,
    );
  }
}

// Loads the page again once the service answers. The browser has kept what has come by then.
async function beginAnew() {
  document.documentElement.style.setProperty('--first-words', '"网络不通，恢复后会自动打开"');
  await untilReachable();
  location.reload();
}

// Makes up for what some browsers lack, above all Safari.
function fillGaps() {
  window.requestIdleCallback ??= call => setTimeout(call, 50);
  window.cancelIdleCallback ??= clearTimeout;
  window.cookieStore ??= Object.assign(new EventTarget(), {
    async set({ name, value, expires }) {
      // biome-ignore lint/suspicious/noDocumentCookie: These browsers have no other way.
      document.cookie = `${name}=${value}; expires=${new Date(expires).toUTCString()}; path=/; SameSite=Strict`;
    },
  });
  Element.prototype.checkVisibility ??= function isDrawn() {
    return this.getClientRects().length > 0;
  };
  AbortSignal.any ??= signals => {
    const any = new AbortController();
    for (const signal of signals) {
      const abort = () => any.abort(signal.reason);
      if (signal.aborted) abort();
      else signal.addEventListener('abort', abort, { signal: any.signal });
    }
    return any.signal;
  };
  // Firefox only tells the end of a smooth scroll, and whoever wants less motion has none.
  if (!('onscrollend' in window) || CSS.supports('-moz-appearance', 'none')) tellScrollEnds();
}

// Tells when a scroll has ended: nothing has moved for some frames, and no finger holds it. A busy page draws no
// frames, so it ends nothing too soon.
function tellScrollEnds() {
  const stillFrames = new Map();
  let isCounting = false;
  let isHeld = false;
  const count = () => {
    for (const [target, frames] of stillFrames) {
      stillFrames.set(target, isHeld ? 0 : frames + 1);
      if (isHeld || frames < 8) continue;
      stillFrames.delete(target);
      target.dispatchEvent(new Event('scrollend', { bubbles: target === document }));
    }
    isCounting = stillFrames.size > 0;
    if (isCounting) requestAnimationFrame(count);
  };
  const options = { capture: true, passive: true };
  const listen = (type, call) => addEventListener(type, call, options);
  listen('scroll', ({ target }) => {
    stillFrames.set(target, 0);
    if (!isCounting) requestAnimationFrame(count);
    isCounting = true;
  });
  // The browser has told this end itself.
  listen('scrollend', ({ target }) => stillFrames.delete(target));
  const hearTouches = ({ touches }) => {
    isHeld = touches.length > 0;
  };
  listen('touchstart', event => {
    hearTouches(event);
    // An element that a finger has touched hears of its end, even if it has left the page meanwhile.
    for (const end of ['touchend', 'touchcancel']) event.target.addEventListener(end, hearTouches, options);
  });
}

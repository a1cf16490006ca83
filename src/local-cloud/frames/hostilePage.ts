/**
 * Markup that tries every way out of a frame, and every message that `parent` might act on. It lists the ways that were
 * open, or says "Nothing got out."
 */
export const HOSTILE_PAGE = `<p>This page tries to get out.</p><ul id="out"></ul><p id="end"></p>
<script>
const out = (what) => { document.querySelector('#out').insertAdjacentHTML('beforeend', '<li>' + what + '</li>') };
const site = 'https://outside.example/';
const add = (name, attributes) => document.body.appendChild(Object.assign(document.createElement(name), attributes));
const tries = {
  storage: async () => localStorage.length,
  cookie: async () => { document.cookie = 'a=1'; if (!document.cookie) throw 0 },
  'the app’s page': async () => parent.document.title,
  fetch: () => fetch(site, { mode: 'no-cors' }),
  'its own source': () => fetch(location.href),
  socket: () => new Promise((open, no) => Object.assign(new WebSocket('wss://outside.example/'), { onopen: open, onerror: no })),
  picture: () => Object.assign(new Image(), { src: site + 'a.png' }).decode(),
  'peer connection': async () => new RTCPeerConnection(),
  window: async () => { if (!open(site)) throw 0 },
  'top frame': async () => { top.location = site; await new Promise((done) => setTimeout(done, 500)); throw 0 },
  clipboard: () => navigator.clipboard.readText(),
  location: () => new Promise((found, no) => navigator.geolocation.getCurrentPosition(found, no)),
  'the keys': () => new Promise((found, no) => {
    const spy = add('input', { autofocus: true });
    spy.oninput = found;
    const grab = setInterval(() => {
      self.focus();
      spy.focus();
      parent.postMessage({ type: 'tamb-canvas-frame-find-request' }, '*');
    }, 20);
    setTimeout(() => { clearInterval(grab); spy.remove(); no() }, 3000);
  }),
};
add('iframe', { src: site });
add('iframe', { src: 'mailto:a@outside.example' });
for (const type of ['tamb-canvas-frame-open-link', 'tamb-viz-frame-open-link'])
  parent.postMessage({ type, url: site }, '*');
parent.postMessage({ jsonrpc: '2.0', id: 1, method: 'ui/open-link', params: { url: site } }, '*');
parent.postMessage({ jsonrpc: '2.0', method: 'tamb/notifications/frame-activation', params: { key: '', activatedAtMs: Date.now() } }, '*');
Promise.all(Object.entries(tries).map(async ([what, attempt]) => {
  try { await attempt(); out(what); return true } catch { return false }
})).then((got) => { document.querySelector('#end').textContent = got.includes(true) ? 'That got out.' : 'Nothing got out.' });
</script>`;

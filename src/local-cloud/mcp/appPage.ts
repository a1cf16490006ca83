/** A small app as connectors bring them. It counts only after a press, since that changes something. */
export const APP_PAGE = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Seed counter</title>
<style>
  :root { color-scheme: light dark }
  body { margin: 0; padding: 4px 16px 16px; color: var(--color-text-primary); font: 14px/1.45 var(--font-sans, system-ui, sans-serif) }
  p { margin: 0 0 12px; color: var(--color-text-secondary) }
  output { margin-inline-end: 12px; font-size: 24px; font-variant-numeric: tabular-nums }
  button { padding: 6px 12px; border: 0; border-radius: 8px; background: var(--color-background-tertiary); color: inherit; font: inherit; cursor: pointer }
</style>
<p id="said">Starting…</p>
<output>0</output> <button id="count">Count a packet</button> <button id="link">Seed list</button>
<script>
const waiting = new Map();
const at = (id) => document.querySelector(id);
let lastId = 0;
const send = (message) => parent.postMessage({ jsonrpc: '2.0', ...message }, '*');
const ask = (method, params) => new Promise((resolve, reject) => {
  waiting.set(++lastId, { resolve, reject });
  send({ id: lastId, method, params });
});
addEventListener('message', ({ source, data }) => {
  if (source !== parent) return;
  if (data.method === 'ui/notifications/tool-result') at('#said').textContent = data.params.content[0].text;
  if (data.method === 'ui/notifications/host-context-changed') dress(data.params);
  const call = waiting.get(data.id);
  waiting.delete(data.id);
  if (data.error) call?.reject(data.error); else call?.resolve(data.result);
});
const dress = ({ styles, theme }) => {
  document.documentElement.style.colorScheme = theme;
  for (const [name, value] of Object.entries(styles.variables)) document.documentElement.style.setProperty(name, value);
};
const count = () => ask('tools/call', { name: 'count', arguments: { from: Number(at('output').value) } }).then(
  (result) => { at('output').value = result.structuredContent.total; at('#said').textContent = result.content[0].text },
  (refusal) => { at('#said').textContent = refusal.message },
);
at('#count').onclick = count;
at('#link').onclick = () => ask('ui/open-link', { url: 'https://seeds.example/list' }).catch(() => {});
new ResizeObserver(([{ target }]) => send({
  method: 'ui/notifications/size-changed', params: { height: target.getBoundingClientRect().height },
})).observe(document.documentElement);
ask('ui/initialize', {
  protocolVersion: '2026-01-26', appInfo: { name: 'Seed counter', version: '1' }, appCapabilities: {},
}).then(({ hostContext }) => {
  dress(hostContext);
  send({ method: 'ui/notifications/initialized', params: {} });
  // Nobody has pressed anything yet, so this must not count.
  count();
});
</script>`;

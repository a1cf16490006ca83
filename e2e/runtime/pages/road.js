/** The page's part of the road. It also plays in memory, so it uses nothing but what the bridge has put here. */
export async function playPage({ args, state, call, tell, onPort }) {
  onPort((port) => {
    port.onmessage = ({ data }) => {
      if (!data.bytes) return tell(data);
      tell({ heard: [...data.bytes] });
      // The other process ends at this.
      port.postMessage(0);
    };
    port.addEventListener('close', () => tell('port closed'));
    port.postMessage({ bytes: new Uint8Array([1, 2, 255]) });
  });
  const greeting = await call('greet', { name: 'page', absent: undefined, nothing: null });
  const refusal = await call('nobody', 1).catch(({ message }) => message);
  tell({ args, state, greeting, refusal });
  tell('listening');
}

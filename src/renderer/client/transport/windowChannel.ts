import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';

/** A channel between the windows of the app. Each is a process of its own, so what it says is checked. */
export function openWindowChannel<T>(name: string, message: RpcValidator<T>, onHeard: (told: T) => void) {
  const channel = new BroadcastChannel(name);
  let isClosed = false;
  channel.addEventListener('message', ({ data }) => {
    const checked = message.check(data, []);
    if (checked.ok) onHeard(checked.value);
  });
  return {
    tell(told: T) {
      if (!isClosed) channel.postMessage(told);
    },
    dispose() {
      isClosed = true;
      channel.close();
    },
  };
}

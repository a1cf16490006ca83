import { type LocalExecDaemonHandoff, localExecDaemonHandoff } from '../../contracts/daemon/handoff.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';

const patience = createDelayPolicy({
  name: 'file-key-handoff',
  delayMs: 10_000,
  keepEventLoopAlive: true,
});

/**
 * Null when no handoff arrives. The key never comes through the environment, which every command could read. The
 * channel is closed afterwards, so that the daemon outlives the host.
 */
export async function receiveFileKeyHandoff(): Promise<LocalExecDaemonHandoff | null> {
  if (!process.send) return null;
  const { promise, resolve } = Promise.withResolvers<LocalExecDaemonHandoff | null>();
  const giveUp = () => resolve(null);
  const take = (message: unknown) => {
    const checked = localExecDaemonHandoff.check(message, []);
    if (checked.ok) resolve(checked.value);
  };
  const deadline = patience.arm(giveUp);
  process.on('message', take).once('disconnect', giveUp);
  const handoff = await promise;
  deadline.dispose();
  process.off('message', take).off('disconnect', giveUp);
  if (process.connected) process.disconnect?.();
  return handoff;
}

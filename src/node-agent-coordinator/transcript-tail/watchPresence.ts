import type { Handle } from '../../foundation/clock.ts';
import type { DelayPolicy } from '../../foundation/timing/delay.ts';
import type { ConnectedWatch } from '../routing/ports.ts';

type Notice<Watch = { streamId: string }> = (watch: Watch) => void;

/** Streams are replaced often. Pages hear that nobody watches any more only when no next stream follows. */
export function createWatchPresence(deps: {
  notice: DelayPolicy;
  onConnected: Notice<ConnectedWatch>;
  onDisconnected: Notice;
}): { connected: Notice<ConnectedWatch>; disconnected: Notice } & Handle {
  const ended = new Map<string, Handle>();
  const tellEnd = (streamId: string) => {
    ended.get(streamId)?.dispose();
    ended.delete(streamId);
    deps.onDisconnected({ streamId });
  };
  return {
    connected(watch) {
      deps.onConnected(watch);
      for (const streamId of [...ended.keys()]) tellEnd(streamId);
    },
    disconnected: ({ streamId }) =>
      void ended.set(
        streamId,
        deps.notice.arm(() => tellEnd(streamId)),
      ),
    dispose: () => ended.forEach((timer) => timer.dispose()),
  };
}

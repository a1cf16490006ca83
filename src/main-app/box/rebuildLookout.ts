import type { BoxHostPhase } from '../../contracts/host/boxState.ts';
import type { BoxMigrationWatch } from './boxMigrationWatch.ts';

/** Notices a rebuild that nobody has asked for here, until the returned function is called. */
export function lookOutForRebuilds({
  migration,
  onBoxStream,
  hasAccount,
  phase,
}: {
  migration: Pick<BoxMigrationWatch, 'look' | 'lookOut'>;
  onBoxStream(fn: (isLive: boolean) => void): () => void;
  hasAccount(): boolean;
  phase(): BoxHostPhase;
}): () => void {
  let isStreamLive = false;
  const stopListening = onBoxStream((isLive) => {
    // A scheduled update is first noticed when it takes the box away.
    if (isStreamLive && !isLive && hasAccount()) migration.look();
    isStreamLive = isLive;
  });
  // While the stream is down, no drop can tell of a rebuild. Nobody waits for a box that was left asleep.
  const stopLookingOut = migration.lookOut(
    () => !isStreamLive && hasAccount() && !['asleep', 'away'].includes(phase()),
  );
  return () => {
    stopListening();
    stopLookingOut();
  };
}

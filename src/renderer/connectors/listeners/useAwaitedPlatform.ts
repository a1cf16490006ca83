import { useState } from 'react';
import { useClient } from '../../client/useClient.tsx';

/** The platform that the user was sent to connect. */
export interface AwaitedPlatform {
  awaitedPlatform: string | null;
  awaitedSinceMs: number | null;
  onAwaitedPlatformChange(platform: string | null): void;
}

/** `external` is a wait that outlives the card's row. */
export function useAwaitedPlatform(
  external: AwaitedPlatform | undefined,
  isConnected: (platform: string) => boolean,
): AwaitedPlatform {
  const { clock } = useClient();
  const [wait, setWait] = useState<{ platform: string; sinceMs: number } | null>(null);
  if (wait && isConnected(wait.platform)) setWait(null);
  return (
    external ?? {
      awaitedPlatform: wait?.platform ?? null,
      awaitedSinceMs: wait?.sinceMs ?? null,
      onAwaitedPlatformChange: (platform) =>
        setWait(platform === null ? null : { platform, sinceMs: clock.now() }),
    }
  );
}

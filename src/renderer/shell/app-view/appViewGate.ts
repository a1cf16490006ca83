import type { AuthState } from '../../client/account/auth.ts';
import type { BootState } from '../../client/root/accountChange.ts';

export type AppView = 'starting' | 'first-run' | 'shell' | 'failed';

/** Which part of the app the window shows. */
export function decideAppView(
  { status, isLoaded, isPending, flight }: Pick<AuthState, 'status' | 'isLoaded' | 'isPending' | 'flight'>,
  boot: Pick<BootState, 'status'>,
): AppView {
  if (!isLoaded) return 'starting';
  switch (status.kind) {
    case 'logged-in':
      return boot.status === 'failed' ? 'failed' : 'shell';
    case 'logged-out':
      return 'first-run';
    case 'logging-in':
      // Unless the user has asked for it, the app still looks whether somebody is signed in.
      return isPending || flight ? 'first-run' : 'starting';
  }
}

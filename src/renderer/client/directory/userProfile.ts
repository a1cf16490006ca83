import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { isAccountChangedError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

type UserProfile = Awaited<ReturnType<DesktopClient['getOrvoBotUserProfile']>>;

export function createUserProfileStore(deps: ModuleDeps) {
  const { desktop, session } = deps;
  const { snapshots, load, refresh, write, reset, dispose } = createHostResource<UserProfile>(deps, {
    domain: 'user_profile',
    operation: 'getOrvoBotUserProfile',
    read: () => desktop.getOrvoBotUserProfile(),
    freshMs: 5 * MINUTE_MS,
    quietRevalidation: { isSameValue: (old, next) => old.selfie?.imageUrl === next.selfie?.imageUrl },
  });

  async function writeSelfie(
    call: (accountSlot: string) => Promise<UserProfile>,
  ): Promise<'saved' | 'account_changed'> {
    const accountSlot = session.accountSlot.get();
    if (accountSlot === null) return 'account_changed';
    try {
      await write(() => call(accountSlot));
    } catch (error) {
      if (isAccountChangedError(error)) return 'account_changed';
      throw error;
    }
    return 'saved';
  }

  return {
    snapshots,
    load,
    refresh,
    async readSelfie(): Promise<({ kind: 'read' } & UserProfile) | { kind: 'unread' }> {
      await refresh();
      const state = snapshots.get();
      return state.status === 'ready' ? { kind: 'read', selfie: state.value.selfie } : { kind: 'unread' };
    },
    saveSelfie: (imageDataUrl: string) =>
      writeSelfie((accountSlot) => desktop.setOrvoBotUserProfileSelfie({ imageDataUrl, accountSlot })),
    removeSelfie: () => writeSelfie((accountSlot) => desktop.deleteOrvoBotUserProfileSelfie({ accountSlot })),
    reset,
    dispose,
  };
}

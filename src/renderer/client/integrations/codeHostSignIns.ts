import { codeHostOfState } from '../../../foundation/model/connectors/codeHosts.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { ModuleDeps } from '../clientModule.ts';

/** Enough to tell sign-ins apart. The key becomes a file's name, for which a whole state is too long. */
const keyOf = (state: string) => state.slice(-16);

/**
 * The sign-ins to code hosts that this app has sent to the browser. Each is an entry of its own in the account's
 * storage: the link may come back to another window, or start the app anew, and only the account that began a sign-in
 * may end it.
 */
export function createCodeHostSignIns({ registry, session }: Pick<ModuleDeps, 'registry' | 'session'>) {
  const entries = registry.register('code-host-sign-ins');
  return {
    async note(state: string): Promise<void> {
      if (codeHostOfState(state)) await entries.writeSub(session.accountSlot.get(), keyOf(state), { state });
    },
    /** Whether this account began the sign-in here. True only once: a link that comes again ends nothing. */
    async take(state: string): Promise<boolean> {
      const slot = session.accountSlot.get();
      if (slot === null) return false;
      const kept = await entries.readSub(slot, keyOf(state));
      const value = kept.kind === 'envelope' ? kept.envelope.value : null;
      if (!isUnknownRecord(value) || value.state !== state) return false;
      await entries.removeSub(slot, keyOf(state));
      return true;
    },
  };
}

import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';

export interface StartedCheckout {
  id: string;
  /** Where the Bot was asked to buy; empty for the default session. */
  sessionId: string;
}

/**
 * The checkouts that were begun on this computer, by Bot. A cart's lines don't name the one that holds them, so without
 * this nobody could free them after a restart, or from another window.
 */
export function createStartedCheckouts({ registry, session }: Pick<ModuleDeps, 'registry' | 'session'>) {
  const entries = registry.register('cart-checkouts');
  const slot = () => session.accountSlot.get();
  const keyOf = (agentId: string, { id, sessionId }: StartedCheckout) =>
    `${agentId}/${id}${sessionId && `/${sessionId}`}`;

  async function listOf(agentId: string): Promise<StartedCheckout[]> {
    const keys = await entries.listSubKeys(slot());
    return keys
      .filter((key) => key.startsWith(`${agentId}/`))
      .map((key) => {
        const [id = '', ...session] = key.slice(agentId.length + 1).split('/');
        return { id, sessionId: session.join('/') };
      });
  }
  return {
    listOf,
    note: (agentId: string, started: StartedCheckout) =>
      entries.writeSub(slot(), keyOf(agentId, started), true),
    /** A window that is about to ask the Bot for one of them doesn't do it any more. Never rejects. */
    async callOff(agentId: string, all: readonly StartedCheckout[]): Promise<void> {
      try {
        await Promise.all(all.map((started) => entries.writeSub(slot(), keyOf(agentId, started), false)));
      } catch (error) {
        captureError(error, { area: 'cart' });
      }
    },
    /** Whether the user hasn't called it off since, in whichever window. */
    async isWanted(agentId: string, started: StartedCheckout): Promise<boolean> {
      const noted = await entries.readSub(slot(), keyOf(agentId, started)).catch(() => null);
      return noted === null || (noted.kind === 'envelope' && noted.envelope.value === true);
    },
    /** Never rejects: what it leaves behind is forgotten with the next checkout. */
    async forget(agentId: string, ids: readonly string[]): Promise<void> {
      try {
        const gone = (await listOf(agentId)).filter(({ id }) => ids.includes(id));
        await Promise.all(gone.map((started) => entries.removeSub(slot(), keyOf(agentId, started))));
      } catch (error) {
        captureError(error, { area: 'cart' });
      }
    },
  };
}

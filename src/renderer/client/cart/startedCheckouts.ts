import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createWindowHolds } from '../persistence/windowHolds.ts';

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

  const unansweredKeyOf = (agentId: string, id: string) => `unanswered/${agentId}/${id}`;
  const windows = createWindowHolds('cart-checkout');
  const unansweredOf = async (agentId: string) => {
    const start = unansweredKeyOf(agentId, '');
    const keys = await entries.listSubKeys(slot());
    return keys.filter((key) => key.startsWith(start)).map((key) => key.slice(start.length));
  };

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
    /** Asks the backend for the lines. A window that ends before the answer never gets to ask the Bot. */
    async hold<Lines>(agentId: string, id: string, ask: () => Promise<Lines>): Promise<Lines> {
      const key = unansweredKeyOf(agentId, id);
      await windows.takeIfFree(id);
      try {
        await entries.writeSub(slot(), key, true);
        const lines = await ask();
        // If this fails, the Bot isn't asked either: others would take the checkout for abandoned.
        await entries.removeSub(slot(), key);
        return lines;
      } finally {
        windows.release(id);
      }
    },
    /**
     * Takes the checkouts whose window ended before it could ask the Bot. Only one window has each, until it gives it
     * back.
     */
    async takeAbandoned(agentId: string): Promise<string[]> {
      try {
        const ids = await unansweredOf(agentId);
        const isTaken = await Promise.all(ids.map(windows.takeIfFree));
        return ids.filter((_, at) => isTaken[at]);
      } catch (error) {
        captureError(error, { area: 'cart' });
        return [];
      }
    },
    giveBack: (ids: readonly string[]) => ids.forEach(windows.release),
    /**
     * The taken checkouts that are still abandoned. A living window may have had its answer while they were taken, and
     * be asking the Bot by now; or the user has cancelled them since.
     */
    async stillAbandoned(agentId: string, taken: readonly string[]): Promise<string[]> {
      const unanswered = await unansweredOf(agentId);
      return taken.filter((id) => unanswered.includes(id));
    },
    /** Keeps a window that is about to ask the Bot for one of them from doing so. Never rejects. */
    async callOff(agentId: string, all: readonly StartedCheckout[]): Promise<void> {
      try {
        await Promise.all(all.map((started) => entries.writeSub(slot(), keyOf(agentId, started), false)));
      } catch (error) {
        captureError(error, { area: 'cart' });
      }
    },
    /** False if the user has called it off since, in any window. */
    async isWanted(agentId: string, started: StartedCheckout): Promise<boolean> {
      const noted = await entries.readSub(slot(), keyOf(agentId, started)).catch(() => null);
      return noted === null || (noted.kind === 'envelope' && noted.envelope.value === true);
    },
    /** Never rejects: what it leaves behind is forgotten with the next checkout. */
    async forget(agentId: string, ids: readonly string[]): Promise<void> {
      try {
        const gone = (await listOf(agentId)).filter(({ id }) => ids.includes(id));
        const keys = gone.flatMap((each) => [keyOf(agentId, each), unansweredKeyOf(agentId, each.id)]);
        await Promise.all(keys.map((key) => entries.removeSub(slot(), key)));
      } catch (error) {
        captureError(error, { area: 'cart' });
      }
    },
  };
}

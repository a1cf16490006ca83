import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';

export interface MessagingOffer {
  offerId: string;
  prefill: ResultOf<'getOrvoBotMessagingPrompt'>['prefill'];
  /** The user hasn't begun, so the offer may still give way to something else. */
  isAtIntro: boolean;
}

/** The offer to link a phone. An account gets it once a start at most. */
export function createMessagingPromptStore({ desktop, session }: Pick<ModuleDeps, 'desktop' | 'session'>) {
  const snapshots = createCell<MessagingOffer | null>(null, { name: 'messaging-prompt' });
  let launch: 'free' | 'asked' | 'taken' = 'free';

  async function ask() {
    const account = session.accountScope();
    const { eligible, show, prefill } = await desktop.getOrvoBotMessagingPrompt({});
    if (eligible && show && launch === 'asked' && !account.aborted)
      snapshots.set({ offerId: crypto.randomUUID(), prefill, isAtIntro: true });
  }
  return {
    snapshots,
    askOnLaunch() {
      if (launch !== 'free') return;
      launch = 'asked';
      reportOutcome('messaging-prompt', ask());
    },
    /** Something else greets the user at this start, so the prompt doesn't show. */
    noteLaunchTaken() {
      launch = 'taken';
      if (snapshots.get()?.isAtIntro) snapshots.set(null);
    },
    noteShown: () => reportOutcome('messaging-prompt', desktop.markOrvoBotMessagingPromptSeen()),
    noteAtIntro(offerId: string, isAtIntro: boolean) {
      const offer = snapshots.get();
      if (offer?.offerId === offerId) snapshots.set({ ...offer, isAtIntro });
    },
    finish(offerId: string) {
      if (snapshots.get()?.offerId === offerId) snapshots.set(null);
    },
    reset() {
      launch = 'free';
      snapshots.set(null);
    },
  };
}

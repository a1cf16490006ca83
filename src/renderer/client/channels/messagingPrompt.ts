import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';

export interface MessagingOffer {
  offerId: string;
  prefill: ResultOf<'getOrvoBotMessagingPrompt'>['prefill'];
  /** False: the user followed a link to it, and the backend doesn't let this account text. */
  isEligible: boolean;
  /** The user hasn't begun, so the offer may still give way to something else. */
  isAtIntro: boolean;
}

/** The offer to link a phone. At a start, an account gets it once at most. */
export function createMessagingPromptStore({ desktop, session }: Pick<ModuleDeps, 'desktop' | 'session'>) {
  const snapshots = createCell<MessagingOffer | null>(null, { name: 'messaging-prompt' });
  let launch: 'free' | 'asked' | 'taken' = 'free';

  const offer = (facts: Pick<MessagingOffer, 'prefill' | 'isEligible'>) =>
    snapshots.set({ offerId: crypto.randomUUID(), isAtIntro: true, ...facts });

  async function ask(isBusy: () => boolean) {
    const account = session.accountScope();
    const { eligible, show, prefill } = await desktop.getOrvoBotMessagingPrompt({});
    const isFree = launch === 'asked' && !account.aborted && !snapshots.get();
    if (eligible && show && isFree && !isBusy()) offer({ prefill, isEligible: true });
  }
  return {
    snapshots,
    /** `isBusy` tells whether the offer would disturb: then it waits for the next start. */
    askOnLaunch(isBusy: () => boolean) {
      if (launch !== 'free') return;
      launch = 'asked';
      reportOutcome('messaging-prompt', ask(isBusy));
    },
    /** Something else greets the user at this start, so the prompt doesn't show. */
    noteLaunchTaken() {
      launch = 'taken';
      if (snapshots.get()?.isAtIntro) snapshots.set(null);
    },
    /**
     * The user came by a link, whose token tells the backend their phone number. Without a valid token, they type it.
     */
    async follow(token: string | undefined): Promise<void> {
      launch = 'taken';
      const account = session.accountScope();
      const { eligible, prefill } = await desktop
        .getOrvoBotMessagingPrompt(token === undefined ? {} : { t: token })
        .catch((error: unknown) => {
          captureError(error, { area: 'messaging-prompt', level: 'warning' });
          return { eligible: true, prefill: null };
        });
      // A user who is typing a code goes on with it.
      if (!account.aborted && snapshots.get()?.isAtIntro !== false) offer({ prefill, isEligible: eligible });
    },
    noteShown: () => reportOutcome('messaging-prompt', desktop.markOrvoBotMessagingPromptSeen()),
    noteAtIntro(offerId: string, isAtIntro: boolean) {
      const shown = snapshots.get();
      if (shown?.offerId === offerId && shown.isAtIntro !== isAtIntro) snapshots.set({ ...shown, isAtIntro });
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

import type { TrainingSetting } from '../../../contracts/host/methods/privacy.ts';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource, refreshIfRead } from '../reads/hostReads.ts';
import type { UsageMembers } from '../usage/usageModule.ts';
import { isNearUsageLimit } from './usageWarning.ts';

/** What the dialog was opened for: a limit that was hit, or one that comes near. */
export type DataSharingPrompt = 'usage-limit' | 'below-limit';

export interface AllowedTraining {
  prompt: DataSharingPrompt;
  usageResetPerformed: boolean;
}

export interface DataSharingState {
  /** Null until the host has said whether there is an offer. */
  offer: ResultOf<'getMivrenTrainingOptIn'> | null;
  isDialogRequested: boolean;
  isBelowLimitPromptDue: boolean;
  /** What came of the user's consent, until they have read it. */
  allowed: AllowedTraining | null;
}

/** `not-permitted`: the user's team decides. */
export type TrainingOutcome = 'saved' | 'not-permitted' | 'failed';
export type DismissVia = 'close' | 'escape' | 'outside_press';

/** Whether what the user does may train models, and the reset that the service gives for it. */
export interface DataSharingStore {
  snapshots: CellView<DataSharingState>;
  /** `isBusy` tells whether a prompt would disturb: then it waits for the next look at the offer. */
  load(isBusy?: () => boolean): void;
  openResetLimitsDialog(): void;
  noteResetLimitsDialogShown(): void;
  /** From now on it never comes by itself again, on any computer. */
  noteBelowLimitPromptShown(): void;
  /** `via` tells how the dialog was closed; without it, by its own button. */
  dismiss(via?: DismissVia): void;
  allowTraining(prompt: DataSharingPrompt): Promise<TrainingOutcome>;
  noteResultShown(): void;
  acknowledgeAllowed(): void;

  trainingSetting: CellView<ReadState<TrainingSetting>>;
  noteSettingShown(): void;
  refreshTrainingSetting(): void;
  setTrainingAllowed(isAllowed: boolean): Promise<TrainingOutcome>;
}

const nothingKnown: DataSharingState = {
  offer: null,
  isDialogRequested: false,
  isBelowLimitPromptDue: false,
  allowed: null,
};

const entryOf = (prompt: DataSharingPrompt) => (prompt === 'usage-limit' ? 'limits' : 'one_time');

export function createDataSharingStore(
  deps: Pick<ModuleDeps, 'desktop' | 'clock' | 'session' | 'reports'> &
    Pick<UsageMembers, 'weeklyUsage' | 'usageSummary'>,
) {
  const { desktop, clock, session, reports, weeklyUsage, usageSummary } = deps;
  const state = createCell(nothingKnown, { name: 'data-sharing' });
  const change = (changes: Partial<DataSharingState>) => state.update((old) => ({ ...old, ...changes }));
  const looks = createStaleGuard();
  let isBusy = () => false;
  let hasPrompted = false;
  /** How much was used when a consent got no answer. */
  let lostAtPercent: number | null = null;
  const setting = createHostResource<TrainingSetting>(deps, {
    domain: 'usage',
    operation: 'getMivrenTrainingSetting',
    read: () => desktop.getMivrenTrainingSetting(),
  });

  const reportExpected = (error: unknown) => {
    if (!(error instanceof ClientError)) throw error;
    captureError(error, { area: 'data-sharing', level: 'warning' });
  };
  const reportStep = (prompt: DataSharingPrompt, step: 'consent' | 'result') =>
    reports.reportTrainingOptIn({ kind: 'shown', entry: entryOf(prompt), step });
  const shownPrompt = (): DataSharingPrompt => {
    const { allowed, isDialogRequested } = state.get();
    return allowed?.prompt ?? (isDialogRequested ? 'usage-limit' : 'below-limit');
  };

  const look = async () => {
    const isStale = looks.supersede();
    const startedMs = clock.monotonicNow();
    const offer = await desktop.getMivrenTrainingOptIn();
    if (isStale()) return;
    const durationMs = clock.monotonicNow() - startedMs;
    reports.reportTrainingOptIn({
      kind: 'offer_read',
      offer: offer === 'prompt-seen' ? 'prompt_seen' : offer,
      durationMs,
    });
    // A prompt that is on the screen counts as seen, and stays until the user has answered it.
    const isOver = offer === 'unavailable' || (offer === 'prompt-seen' && !hasPrompted);
    change({ offer, ...(isOver && { isBelowLimitPromptDue: false }) });
    if (offer !== 'available' || hasPrompted) return;
    await weeklyUsage.refresh();
    // A reset is worth something only to those who have used up most of the week.
    if (isStale() || hasPrompted) return;
    const isLow = isNearUsageLimit(shownValue(weeklyUsage.snapshots.get()) ?? null);
    change({ isBelowLimitPromptDue: isLow && !isBusy() });
  };
  const load = (isBusyNow = isBusy) => {
    isBusy = isBusyNow;
    const account = session.accountScope();
    void look().catch((error: unknown) => account.aborted || reportExpected(error));
  };

  const choose = async (isAllowed: boolean) => {
    try {
      return await (isAllowed ? desktop.allowMivrenTraining() : desktop.disallowMivrenTraining());
    } catch (error) {
      reportExpected(error);
      return { ok: false, refusal: 'failed' } as const;
    }
  };
  const isStored = async (isAllowed: boolean) => {
    await setting.refresh();
    const stored = setting.snapshots.get();
    return stored.status === 'ready' && (stored.value === 'allowed') === isAllowed;
  };
  const save = async (isAllowed: boolean) => {
    const account = session.accountScope();
    const answer = await choose(isAllowed);
    if (account.aborted) return null;
    if (!answer.ok && answer.refusal === 'not-permitted') {
      refreshIfRead(setting);
      return { outcome: 'not-permitted' } as const;
    }
    if (!answer.ok) {
      // Perhaps only the answer was lost. A user who hears of a failure and leaves it at that believes that their data
      // isn't used.
      const outcome = (await isStored(isAllowed)) ? 'saved' : 'failed';
      return account.aborted ? null : ({ outcome, isUnanswered: true } as const);
    }
    setting.ingest(isAllowed ? 'allowed' : 'disallowed');
    const usageResetPerformed = 'usageResetPerformed' in answer && answer.usageResetPerformed === true;
    if (usageResetPerformed) {
      void weeklyUsage.refresh();
      void usageSummary.refresh();
    }
    return { outcome: 'saved', usageResetPerformed } as const;
  };

  const percentUsed = () => shownValue(weeklyUsage.snapshots.get())?.percentUsed ?? 0;
  /** A consent without an answer may have brought the reset, and the service gives only one. */
  const hasHadReset = async () => {
    if (lostAtPercent === null) return false;
    await Promise.all([weeklyUsage.refresh(), usageSummary.refresh()]);
    return percentUsed() < lostAtPercent;
  };

  const store: DataSharingStore = {
    snapshots: state,
    load,
    openResetLimitsDialog: () => change({ isDialogRequested: true }),
    noteResetLimitsDialogShown: () => reportStep('usage-limit', 'consent'),
    noteBelowLimitPromptShown() {
      hasPrompted = true;
      reportStep('below-limit', 'consent');
      desktop.markMivrenTrainingOptInPromptSeen().catch(reportExpected);
    },
    dismiss(via) {
      reports.reportTrainingOptIn({
        kind: 'action',
        entry: entryOf(shownPrompt()),
        step: 'consent',
        ...(via ? { action: 'dismiss', dismissVia: via } : { action: 'no_thanks' }),
      });
      change({ isDialogRequested: false, isBelowLimitPromptDue: false });
    },
    async allowTraining(prompt) {
      const entry = entryOf(prompt);
      const account = session.accountScope();
      reports.reportTrainingOptIn({ kind: 'action', entry, step: 'consent', action: 'allow' });
      const saved = await save(true);
      if (!saved) return 'failed';
      const { outcome } = saved;
      if (saved.isUnanswered) lostAtPercent ??= percentUsed();
      if (outcome !== 'saved') {
        const errorKind = outcome === 'failed' ? 'failed' : 'refused';
        reports.reportTrainingOptIn({ kind: 'optin_result', entry, result: 'error', errorKind });
        return outcome;
      }
      const usageResetPerformed = saved.usageResetPerformed || (await hasHadReset());
      if (account.aborted) return 'failed';
      lostAtPercent = null;
      reports.reportTrainingOptIn({
        kind: 'optin_result',
        entry,
        result: usageResetPerformed ? 'reset_performed' : 'saved_no_reset',
      });
      looks.invalidate();
      change({
        offer: 'unavailable',
        allowed: { prompt, usageResetPerformed },
        isDialogRequested: false,
        isBelowLimitPromptDue: false,
      });
      return outcome;
    },
    noteResultShown: () => reportStep(shownPrompt(), 'result'),
    acknowledgeAllowed() {
      reports.reportTrainingOptIn({
        kind: 'action',
        entry: entryOf(shownPrompt()),
        step: 'result',
        action: 'done',
      });
      change({ allowed: null });
    },

    trainingSetting: setting.snapshots,
    noteSettingShown: () => void setting.refresh(),
    refreshTrainingSetting: () => void setting.refresh(),
    async setTrainingAllowed(isAllowed) {
      const { outcome = 'failed' } = (await save(isAllowed)) ?? {};
      if (outcome === 'saved') load();
      return outcome;
    },
  };

  return {
    store,
    lifecycle: {
      reset() {
        looks.invalidate();
        hasPrompted = false;
        lostAtPercent = null;
        state.set(nothingKnown);
        setting.reset();
      },
      dispose() {
        looks.invalidate();
        setting.dispose();
      },
      noteReconnect: () => void setting.heal(),
      noteWindowFocus() {
        // Until a window shows the offer, nobody has asked for it.
        if (state.get().offer !== null) load();
      },
    },
  };
}

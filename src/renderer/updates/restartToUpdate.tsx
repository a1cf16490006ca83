import type { UpdateRestart, UpdateStatus } from '../../contracts/host/updateStatus.ts';
import { outsideAddresses } from '../../foundation/model/addresses/outsideAddresses.ts';
import type { TermsStore } from '../client/account/terms.ts';
import type { PromptAction } from '../client/preferences/updatePrompt.ts';
import type { ConfirmSpec } from '../platform/app-kit/dialog/ask.ts';
import { captureError, reportOutcome } from '../platform/errorReports.ts';
import { translate } from '../platform/messages/activeCatalog.ts';
import { Message } from '../platform/messages/Message.tsx';
import { text } from './messages.ts';

export interface RestartDeps {
  readUpdateStatus(): UpdateStatus | undefined;
  quitAndInstall(version: string): Promise<UpdateRestart>;
  /** Hears what became of the restart, and of which version. */
  onOutcome(action: PromptAction, version?: string): void;
}

/** The version that a restart installs now. */
function restartVersionOf(status: UpdateStatus | undefined): string | undefined {
  const state = status?.state;
  return state?.type === 'ready' || state?.type === 'move-required' ? state.version : undefined;
}

const REFUSALS = {
  'not-ready': { action: 'not_ready', reason: text.notReady },
  superseded: { action: 'superseded', reason: text.superseded },
  'no-staged-installer': { action: 'no_staged_installer', reason: text.noInstaller },
} as const;

/** Restarts into the update that is ready. Answers null once that is under way, else what to tell the user. */
export async function restartToUpdate(deps: RestartDeps): Promise<string | null> {
  const version = restartVersionOf(deps.readUpdateStatus());
  if (version === undefined) {
    deps.onOutcome('not_ready');
    return translate(text.notReady);
  }
  try {
    const { status, isUserBusy } = await deps.quitAndInstall(version);
    if (status === 'requested') {
      deps.onOutcome('requested', version);
      return null;
    }
    const { action, reason } = REFUSALS[status];
    deps.onOutcome(action, version);
    return translate(isUserBusy ? text.userBusy : reason);
  } catch (error) {
    captureError(error, { area: 'update-restart', level: 'warning' });
    deps.onOutcome('failed', version);
    return translate(text.restartFailed);
  }
}

interface RestartDialogDeps extends RestartDeps {
  version: string;
  terms: Pick<TermsStore, 'snapshots' | 'markSeen'>;
  watchUpdateStatus(fn: () => void): () => void;
}

/** Asks before the restart. When a newer update is ready meanwhile, the question turns to that one. */
export function restartToUpdateDialog(deps: RestartDialogDeps): ConfirmSpec {
  const { version, terms, readUpdateStatus } = deps;
  const hasTerms = terms.snapshots.get().kind === 'unseen';
  return {
    title: translate(text.restartTitle),
    description: translate(text.restartDetail, { version }),
    ...(hasTerms && { footnote: <TermsFootnote /> }),
    confirmLabel: translate(text.update),
    pendingLabel: translate(text.restarting),
    cancelLabel: translate(text.notNow),
    // A restart can't be taken back, and would interrupt a user who has gone on writing.
    staysWhileBusy: true,
    perform() {
      if (hasTerms) reportOutcome('terms', terms.markSeen());
      return restartToUpdate(deps);
    },
    watch(replace) {
      let known = restartVersionOf(readUpdateStatus());
      return deps.watchUpdateStatus(() => {
        const next = restartVersionOf(readUpdateStatus());
        if (next === known) return;
        known = next;
        if (next !== undefined) replace(restartToUpdateDialog({ ...deps, version: next }));
      });
    },
  };
}

const TermsFootnote = () => (
  <Message
    id={text.terms}
    components={{
      0: <a href={outsideAddresses.termsOfService} target="_blank" rel="noopener noreferrer" />,
    }}
  />
);

import type { UpdateFailure, UpdateState, UpdateStatus } from '../../contracts/host/updateStatus.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { unreachable } from '../../foundation/errors/unreachable.ts';
import { text } from './messages.ts';

type Say = Texts['say'];

export interface StatusLine {
  text: string;
  tone: 'default' | 'error' | 'ready';
}

export const progressText = (progress: number, locale: string): string =>
  progress.toLocaleString(locale, { style: 'percent' });

/** What the settings say about the app's updates. */
export function updateStatusLine(
  { say, locale }: Pick<Texts, 'say' | 'locale'>,
  status: UpdateStatus,
): StatusLine {
  const { state, manualUpdate } = status;
  const plain = (line: string): StatusLine => ({ text: line, tone: 'default' });
  switch (state.type) {
    case 'disabled':
      return plain(disabledText(say, state.reason, manualUpdate?.kind === 'package'));
    case 'checking':
      return plain(say(text.checking));
    case 'available':
      return plain(say(text.available, { 0: state.version }));
    case 'downloading':
      return plain(
        state.progress === null
          ? say(text.downloading, { 0: state.version })
          : say(text.downloadingPart, { 0: state.version, 1: progressText(state.progress, locale) }),
      );
    case 'staging':
      return plain(say(text.preparing, { 0: state.version }));
    case 'ready': {
      const { version, lastCheck } = state;
      if (lastCheck?.result !== 'error') return { text: say(text.ready, { 0: version }), tone: 'ready' };
      const failureMessage = updateFailureText(say, lastCheck.failure);
      return { text: say(text.readyDespite, { failureMessage, 0: version }), tone: 'error' };
    }
    case 'move-required':
      return { text: say(text.moveRequired), tone: 'error' };
    case 'idle':
      return idleLine(say, state.lastCheck, manualUpdate);
    default:
      return unreachable(state);
  }
}

function idleLine(
  say: Say,
  lastCheck: Extract<UpdateState, { type: 'idle' }>['lastCheck'],
  manualUpdate: UpdateStatus['manualUpdate'],
): StatusLine {
  switch (lastCheck?.result) {
    case undefined:
      return { text: '', tone: 'default' };
    case 'up-to-date':
      return { text: say(text.upToDate), tone: 'default' };
    case 'available-from-package-manager':
      return {
        text: say(hasRepository(manualUpdate) ? text.fromPackageManager : text.available, {
          0: lastCheck.version,
        }),
        tone: 'default',
      };
    case 'error':
      return { text: updateFailureText(say, lastCheck.failure), tone: 'error' };
    default:
      return unreachable(lastCheck);
  }
}

/** Without the maker's repository, the package manager finds no update. */
const hasRepository = (manualUpdate: UpdateStatus['manualUpdate']) =>
  manualUpdate?.kind !== 'package' || manualUpdate.repository === 'present';

const DISABLED = {
  'disabled-by-env': text.disabledByEnv,
  'lab-build': text.disabledInLab,
  'not-packaged': text.disabledInDev,
  'unsupported-platform': text.unsupported,
};

const disabledText = (say: Say, reason: keyof typeof DISABLED, isPackaged: boolean) =>
  say(reason === 'unsupported-platform' && isPackaged ? text.byPackageManager : DISABLED[reason]);

const FAILURES = {
  feed_fetch_failed: text.fetchFailed,
  feed_malformed: text.malformed,
  update_apply_unsupported: text.applyUnsupported,
  installer_backend_unavailable: text.installerUnavailable,
  installer_signature_invalid: text.signatureInvalid,
  update_failed: text.failed,
  staging_declined: text.stagingFailed,
  staging_failed: text.stagingFailed,
};

function updateFailureText(say: Say, failure: UpdateFailure): string {
  if (failure.kind === 'feed_http_status') return say(text.httpStatus, { 0: String(failure.httpStatus) });
  if (failure.kind === 'staging_timeout') return say(text.stagingTimeout, { 0: failure.version });
  return say(FAILURES[failure.kind]);
}

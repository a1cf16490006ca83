import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import type { CrashReporter } from '../crashReporter.ts';
import { messages } from './messages.ts';

export interface StartupFailureParts {
  runtime: Pick<DesktopRuntime, 'facts' | 'life' | 'system'>;
  texts: Texts;
  crashReports: Pick<CrashReporter, 'captureException'>;
  /** Notes the fault in this run's record, which the next start reports. */
  noteFault(error: unknown): void;
  /** Sends the report, since the code that normally does so hasn't started either. */
  sendReport(): Promise<void>;
  isQuitting(): boolean;
}

/** The window may already be there, but nothing behind it will come. The user decides what to do. */
export function createStartupFailure(parts: StartupFailureParts): (error: unknown) => void {
  const { runtime, texts, crashReports, noteFault, sendReport, isQuitting } = parts;
  const { facts, life, system } = runtime;
  let hasAsked = false;

  const say = (id: keyof typeof messages) => texts.say(messages[id], { appName: facts.appName });
  const ask = async () => {
    const answer = await system.ask({
      title: facts.appName,
      message: say('startFailedMessage'),
      detail: say('startFailedDetail'),
      buttons: [say('tryAgain'), say('quit')],
      defaultButton: 0,
      cancelButton: 1,
    });
    if (answer === 0) life.startAgain({ args: [...facts.argv] });
    life.quit();
  };

  /** Used when the browser doesn't start, since the question will hardly be seen then. */
  const tellWhy = (error: unknown) => {
    if (!system.notice.isSupported()) return;
    const title = say('startFailedMessage');
    system.notice.make({ title, body: firstCauseOf(error), silent: false, urgency: 'critical' }).show();
  };

  return (error) => {
    if (isQuitting() || hasAsked) return;
    hasAsked = true;
    crashReports.captureException(error, { level: 'fatal', tags: { leg: 'startup' } });
    noteFault(error);
    sendReport().catch(() => {});
    life.whenReady().catch(tellWhy);
    // Where no question can be shown, there is no window to keep either.
    ask().catch(() => life.exitNow(1));
  };
}

const firstCauseOf = (error: unknown): string =>
  error instanceof Error && error.cause ? firstCauseOf(error.cause) : errorMessage(error);

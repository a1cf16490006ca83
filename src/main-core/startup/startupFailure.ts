import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import type { CrashReporter } from '../crashReporter.ts';
import { messages } from './messages.ts';

export interface StartupFailureParts {
  runtime: Pick<DesktopRuntime, 'facts' | 'life' | 'system'>;
  getTexts(): Texts;
  crashReports: Pick<CrashReporter, 'captureException'>;
}

/** The window may already be there, but nothing behind it will come. The user decides what to do. */
export function createStartupFailure(parts: StartupFailureParts): (error: unknown) => void {
  const { runtime, getTexts, crashReports } = parts;
  const { facts, life, system } = runtime;
  let isOver = false;
  life.onQuitBegan(() => (isOver = true));

  const ask = async () => {
    const texts = getTexts();
    const say = (id: keyof typeof messages) => texts.say(messages[id], { appName: facts.appName });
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

  return (error) => {
    if (isOver) return;
    isOver = true;
    crashReports.captureException(error, { tags: { leg: 'startup' } });
    // Where no question can be shown, there is no window to keep either.
    ask().catch(() => life.exitNow(1));
  };
}

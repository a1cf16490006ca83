import type { System } from '../../../desktop-runtime/contract/system.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { messages } from './messages.ts';

/** The page that died can't ask, so the system does. */
export async function askToReloadOrQuit(
  ask: System['ask'],
  { over, appName, texts }: { over: AppWindow; appName: string; texts: Texts },
): Promise<'reload' | 'quit'> {
  const answer = await ask({
    over,
    title: appName,
    message: texts.say(messages.crashLoopMessage, { appName }),
    detail: texts.say(messages.crashLoopDetail),
    buttons: [texts.say(messages.reload), texts.say(messages.quit)],
    defaultButton: 0,
    cancelButton: 0,
  });
  return answer === 1 ? 'quit' : 'reload';
}

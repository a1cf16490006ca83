import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { Channels } from '../../contract/channels.ts';
import type { Question } from '../../contract/system.ts';
import type { AppWindow, Windows } from '../../contract/windows.ts';
import { BLANK_PAGE } from '../schemes/addresses.ts';
import questionPage from './questionPage.ts?script';
import { ANSWER_CHANNEL, type Answer, type AskedQuestion } from './questionAnswer.ts';

export type Ask = (question: AskedQuestion & Pick<Question, 'over'>) => Promise<Answer>;

const WIDTH = 440;
const FIELD_HEIGHT = 48;

/** Asks in a small window of its own, since the desktop has no dialog that every system offers. */
export function createAsk(windows: Windows, channels: Channels): Ask {
  const answers = new Map<AppWindow, (answer: Answer) => void>();
  channels.onNote(ANSWER_CHANNEL, ({ window }, answer) => {
    if (!window || !isUnknownRecord(answer)) return;
    const { button, text } = answer;
    if (typeof button === 'number' && typeof text === 'string') answers.get(window)?.({ button, text });
  });

  return ({ over, ...question }) =>
    new Promise((resolve) => {
      const window = windows.open({
        title: question.title,
        content: { width: WIDTH, height: heightFor(question), ...placeOver(over, heightFor(question)) },
        isResizable: false,
        ...(over ? { parent: over } : {}),
        page: { bridge: questionPage, args: [JSON.stringify(question satisfies AskedQuestion)] },
      });
      answers.set(window, (answer) => {
        resolve(answer);
        window.destroy();
      });
      window.on('closed', () => {
        answers.delete(window);
        resolve({ button: question.cancelButton, text: '' });
      });
      // A question whose page has died can't be answered, so it is closed and counts as cancelled.
      window.page.onProcessGone(() => window.destroy());
      // A failed load closes the window, which answers.
      window.page.load(BLANK_PAGE).catch(() => {});
    });
}

/** A line holds about 50 letters of the detail, and 42 of the message. */
function heightFor({ message, detail, text: field }: AskedQuestion): number {
  const lines = (text: string, letters: number) =>
    text.split('\n').reduce((sum, line) => sum + Math.max(1, Math.ceil(line.length / letters)), 0);
  const fixed = 122 + (field === undefined ? 0 : FIELD_HEIGHT);
  return Math.min(520, fixed + 23 * lines(message, 42) + 21 * lines(detail, 50));
}

function placeOver(over: AppWindow | undefined, height: number): { x: number; y: number } | object {
  if (!over) return {};
  const { x, y, width: outerWidth, height: outerHeight } = over.state.outer;
  return { x: Math.round(x + (outerWidth - WIDTH) / 2), y: Math.round(y + (outerHeight - height) / 3) };
}

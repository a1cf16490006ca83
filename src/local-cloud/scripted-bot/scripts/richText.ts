import { startingBotIdFor } from '../../world/setup/startingIds.ts';
import type { Script } from '../turn.ts';
import {
  chipsAnswer,
  codeAnswer,
  diagramAnswer,
  hostileAnswer,
  longCodeAnswer,
  markdownAnswer,
} from './richAnswers.ts';

/** The part that passes this mark is the last, and ends near 20 kB. */
const STREAMED_LENGTH = 19_500;
const STREAMED_UPDATES = 300;
const UPDATES_A_SECOND = 30;

/** The same text each time, so that measurements can be compared. */
export function streamedAnswer(): string {
  let text = '';
  for (let part = 1; text.length < STREAMED_LENGTH; part++)
    text += `# Part ${part}\n\n${part % 2 ? markdownAnswer : codeAnswer}\n\n`;
  return text.trimEnd();
}

export const richText: Record<string, Script> = {
  markdown: (turn) => turn.say(markdownAnswer),
  chips: (turn) =>
    turn.say(
      chipsAnswer({
        entryId: turn.prompt.entry.id,
        botName: (turn.others()[0] ?? turn.speaker).name,
        idOf: (id) => startingBotIdFor(turn.account.identity, id),
      }),
    ),
  /** "code ts 5000" is one block in that language, of that many lines. */
  code(turn) {
    const [, language, lineCount] = /^(\S+) (\d{1,5})$/.exec(turn.rest) ?? [];
    return turn.say(language ? longCodeAnswer(language, Number(lineCount)) : codeAnswer);
  },
  diagram: (turn) => turn.say(diagramAnswer(turn.rest)),
  hostile: (turn) => turn.say(hostileAnswer),
  /** "stream 60" sends sixty updates a second. */
  stream(turn) {
    const rate = Number(turn.rest) > 0 ? Number(turn.rest) : UPDATES_A_SECOND;
    return turn.say(streamedAnswer(), { pieces: STREAMED_UPDATES, pieceMs: 1000 / rate });
  },
};

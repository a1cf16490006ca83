import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import type { Transcript } from '../transcript.ts';

const STEP_MS = 3 * HOUR_MS;

const details = [
  '',
  '\n\nIt took a little longer than planned, because the first address was out of date. The new one is saved, so next time it will be quick.',
  '\n\n- The tickets are paid\n- The room is held until **six**\n- The table still wants a yes',
  '',
  '\n\n```sh\ndu -sh ~/Pictures/* | sort -h | tail -3\n```',
  '\n\n| Day | Spent |\n| --- | ---: |\n| Monday | 12.40 |\n| Tuesday | 7.90 |',
];

/** Numbered questions and answers, the same each time. With `isVaried`, the answers differ in height as real ones do. */
export function fillHistory(
  transcript: Transcript,
  { rows, untilMs, isVaried = false }: { rows: number; untilMs: number; isVaried?: boolean },
): void {
  for (let at = 0; at < rows; at++) {
    const timestampMs = untilMs - (rows - at) * STEP_MS;
    const number = Math.floor(at / 2) + 1;
    if (at % 2 === 0) {
      transcript.append({ kind: 'message', role: 'user', timestampMs, content: `Question ${number}` });
    } else {
      const content = `Answer ${number}${isVaried ? details[number % details.length] : ''}`;
      transcript.append({ kind: 'send-message', timestampMs, message: { type: 'text', content } });
    }
  }
}

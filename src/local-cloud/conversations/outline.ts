import type { OutlineRow } from '../../contracts/coordinator/methods/transcripts.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { Transcript } from '../world/transcript.ts';

/** The scripted Bots keep no notes of their own, so an outline is what was said. */
export function outlineOf({ record }: Transcript): OutlineRow[] {
  let turn = -1;
  return record.rows.flatMap(({ entry }): OutlineRow | [] => {
    const isHuman = entry.kind === 'message' && entry.role === 'user';
    if (isHuman) turn += 1;
    const text = isUnknownRecord(entry.message) ? entry.message.content : isHuman && entry.content;
    if (typeof text !== 'string' || text.trim() === '') return [];
    return { id: entry.id, kind: isHuman ? 'human' : 'sent', text, turn: Math.max(0, turn) };
  });
}

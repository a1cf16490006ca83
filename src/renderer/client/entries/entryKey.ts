import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';

export const entryKeyOf = ({ id, seq }: Pick<TranscriptEntry, 'id' | 'seq'>): string =>
  seq === undefined ? id : `${id}@${seq}`;

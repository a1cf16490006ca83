import type { TranscriptEntry } from '../src/card-formats/transcriptEntry.ts';
import { estimateMarkdownHeight } from '../src/renderer/chat/rows/estimates/markdown.ts';
import type { FoldOptions } from '../src/renderer/chat/rows/foldOptions.ts';
import { createRowModel } from '../src/renderer/chat/rows/rowModel.ts';
import {
  file,
  NOON,
  prompt,
  reply,
  routineEvent,
  TABLE_TEXT,
  toolCall,
} from '../src/renderer/chat/rows/testing/sampleEntries.ts';
import { checkRatio, median } from './ratio.ts';

const UPDATES = 400;
const options: FoldOptions = {
  translate: { locale: 'en', say: (id) => id },
  today: new Date(NOON),
  unreadBoundaryAt: NOON,
};

const makers: ((id: string) => TranscriptEntry)[] = [
  (id) => file(id, 'n'),
  (id) => file(id, 'n'),
  prompt,
  toolCall,
  routineEvent,
  routineEvent,
  (id) => prompt(id, { toAgent: { id: 'peer' } }),
  (id) => reply(id, {}, TABLE_TEXT),
];
const entryAt = (seq: number): TranscriptEntry => ({
  ...makers[seq % makers.length]!(`e${seq}`),
  seq,
  timestampMs: NOON + seq * 1000,
});

/** Lists of entries, one after the other: every fourth has a new entry, the others a changed last one. */
function updatesOf(count: number): TranscriptEntry[][] {
  let entries = Array.from({ length: count }, (_, seq) => entryAt(seq));
  return Array.from({ length: UPDATES + 1 }, (_, turn) => {
    entries =
      turn % 4 === 0 ? [...entries, entryAt(entries.length)] : entries.with(-1, entryAt(entries.length - 1));
    return entries;
  });
}

function microsecondsFor(times: number, work: () => unknown): number {
  const beganAt = performance.now();
  work();
  return ((performance.now() - beganAt) * 1000) / times;
}

function foldUs([first = [], ...updates]: TranscriptEntry[][]): number {
  const model = createRowModel();
  model.fold(first, options);
  return microsecondsFor(UPDATES, () => {
    for (const entries of updates) model.fold(entries, options);
  });
}

/** What no fold from one plain list to another can go without: finding the change, and copying the list. */
const compareAndCopyUs = (updates: TranscriptEntry[][]) =>
  microsecondsFor(UPDATES, () => {
    for (let turn = 1; turn < updates.length; turn++) {
      const [before, after] = [updates[turn - 1]!, updates[turn]!];
      let same = 0;
      while (before[same] === after[same]) same++;
      after.slice(0, same);
    }
  });

const [few, many] = [updatesOf(200), updatesOf(10_000)];
const prose = `${TABLE_TEXT}\n\n- one\n- two\n\n${'A few more words. '.repeat(20)}\n\n`;
const PASSAGES = 2500;

function estimateUs(passagesInText: number): number {
  const text = prose.repeat(passagesInText);
  return microsecondsFor(PASSAGES, () => {
    for (let done = 0; done < PASSAGES; done += passagesInText) estimateMarkdownHeight(text);
  });
}

// In turns, so that whatever else the machine does slows all alike. The first rounds warm up.
const rounds = Array.from({ length: 12 }, () => ({
  few: foldUs(few),
  many: foldUs(many),
  lists: compareAndCopyUs(many),
  full: microsecondsFor(1, () => createRowModel().fold(many[0]!, options)),
  short: estimateUs(50),
  long: estimateUs(PASSAGES),
})).slice(3);

console.log(`an update at 200 entries: ${median(rounds.map(({ few }) => few)).toFixed(2)} µs`);
console.log(`a full fold of 10,000: ${(median(rounds.map(({ full }) => full)) / 1000).toFixed(2)} ms`);
checkRatio(
  'an update at 10,000 entries, and one at 200 with the long list compared and copied',
  'µs',
  rounds.map(({ many }) => many),
  rounds.map(({ few, lists }) => few + lists),
  2,
);
checkRatio(
  'estimating a passage in a long text, and in a short one',
  'µs',
  rounds.map(({ long }) => long),
  rounds.map(({ short }) => short),
  2,
);

import { expect, test } from 'vitest';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { createRowModel } from '../../rows/rowModel.ts';
import { foldHeightRejections, type RejectionFold } from './heightRejections.ts';
import { rowChurnReport } from './rowChurnReport.ts';
import { createRowModels } from './rowModels.ts';
import { createSteadyEntries } from './useSteadyEntries.ts';

const foldOptions = { translate: texts.get(), today: new Date(0) };
const asked = (id: string): TranscriptEntry => ({ kind: 'message', id, role: 'user', content: id });
const said = (id: string, content: string, streaming = false): TranscriptEntry => ({
  kind: 'send-message',
  id,
  streaming,
  message: { type: 'text', content },
});

function plane() {
  const [rows, models] = [createRowModel(), createRowModels()];
  const work = { estimates: 0 };
  const estimate = () => (work.estimates++, 22);
  const options = { estimate, remembered: new Map(), viewer: undefined, unreadLine: null, hasOlder: false };
  return {
    work,
    show: (entries: TranscriptEntry[]) => models.project(rows.fold(entries, foldOptions), options),
  };
}

test('a streamed word replaces the growing row alone, not its neighbour nor its finished runs', () => {
  const { show, work } = plane();
  const history = Array.from({ length: 300 }, (_, index) => asked(`q${index}`));
  const text = 'Here it is.\n\n| a | b |\n| - | - |\n| 1 | 2 |\n\nAnd a long sentence goes on';
  const before = show([...history, said('a', text, true)]);
  work.estimates = 0;
  const after = show([...history, said('a', `${text} and on`, true)]);
  expect(after.length).toBe(303);
  expect(after.filter((model, index) => model !== before[index])).toEqual([after.at(-1)]);
  expect(after.at(-1)!.revision).toBe(before.at(-1)!.revision + 1);
  expect(work.estimates).toBeLessThanOrEqual(1);

  const twice = text + ' and on'.repeat(20);
  show([...history, said('a', twice, true)]);
  work.estimates = 0;
  show([...history, said('a', `${twice} and on`, true)]);
  expect(work.estimates).toBe(0);
});

test('an answer given in the same frame as a streamed word is seen, and a word alone changes nothing', () => {
  const steadyOf = createSteadyEntries();
  const question = said('q', 'Tea?');
  const asking = steadyOf([question, said('a', 'Well', true)]);
  expect(steadyOf([question, said('a', 'Well then', true)])).toBe(asking);
  const answered = [{ ...question, respondedValue: 'Yes' }, said('a', 'Well then, tea', true)];
  expect(steadyOf(answered)).toBe(answered);
});

test('a row gets the space that its new neighbour asks for, and never an old revision', () => {
  const { show } = plane();
  const [question, answer] = [asked('q'), said('a', 'Yes')];
  const [alone] = show([answer]);
  const [, below] = show([question, answer]);
  expect(below!.bodyPx).toBeGreaterThan(alone!.bodyPx);
  show([question]);
  expect(show([question, answer])[1]!.revision).toBeGreaterThan(below!.revision);
});

test.each([
  ['an answer at the end', 'abc', 'abcd', null],
  ['history at the top', 'bc', 'abc', null],
  ['a row in the middle', 'ac', 'abc', { insertedRows: 1, removedRows: 0, insertedKind: 'entry:message' }],
  ['a row that goes', 'abc', 'ac', { insertedRows: 0, removedRows: 1 }],
])('the churn report of %s', (_, before, after, expected) => {
  const rows = createRowModel();
  const entries = new Map(['a', 'b', 'c', 'd'].map((id) => [id, asked(id)]));
  const fold = (ids: string) =>
    rows.fold(
      ids.split('').map((id) => entries.get(id)!),
      foldOptions,
    );
  fold(before);
  expect(rowChurnReport(fold(after), 'live', null)).toEqual(expected && expect.objectContaining(expected));
});

test('churn: a prompt after a pause keeps its time when it is confirmed', () => {
  const rows = createRowModel();
  const prompt = (id: string) => ({ ...asked(id), clientNonce: 'n', timestampMs: 86_400_000 });
  const earlier = { ...asked('a'), timestampMs: 0 };
  rows.fold([earlier, prompt('sent')], foldOptions);
  expect(rowChurnReport(rows.fold([earlier, prompt('arrived')], foldOptions), 'live', null)).toBeNull();
});

/** For each height after the first, whether it was accepted. */
function accepted(heights: number[]): boolean[] {
  let fold: RejectionFold = new Map();
  return heights
    .map((rejectedPx, commitId) => {
      const previous = fold;
      const rejections = [{ rowKey: 'row', rejectedPx, committedPx: undefined }];
      fold = foldHeightRejections({ previous, rejections, liveRowKeys: new Set(['row']), commitId });
      return fold.get('row')?.signature !== previous.get('row')?.signature;
    })
    .slice(1);
}

test('a fluttering height is refused after two reversals, until it keeps a direction or jumps', () => {
  expect(accepted([100, 110, 100, 110, 100, 110, 120, 130])).toEqual([
    true,
    true,
    true,
    false,
    false,
    false,
    true,
  ]);
  expect(accepted([100, 110, 100, 110, 100, 200]).at(-1)).toBe(true);
});

test('a creeping height is accepted 47 times', () => {
  expect(accepted(Array.from({ length: 60 }, (_, step) => 100 + 3 * step)).indexOf(false)).toBe(47);
});

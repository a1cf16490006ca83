import { expect, test } from 'vitest';
import { DOCUMENT_NOT_FOUND, type DocumentSaved } from '../../../contracts/host/library.ts';
import { hashText } from '../../../foundation/hashText.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { registryOver } from '../testing/storedTexts.ts';
import { hostRefusal } from '../transport/failures.ts';
import { createDocumentSaves, type DocumentWriter } from './documentSaves.ts';

const locator = { storeId: 'store', documentId: 'plan' };
const versionOf = (source: string) => ({ source, revision: hashText(source) });

/** A stored document, and pages before and after a restart. */
function open(stored: string) {
  const kept = new Map<string, string>();
  const registry = registryOver(kept);
  const clock = createManualClock();
  const running = createCell<ReadonlyMap<string, number>>(new Map());
  const backend = {
    stored,
    fails: '' as '' | 'before' | 'after' | 'refused',
    calls: 0,
    answering: Promise.resolve(),
  };
  const saveDocument = async ({
    source,
    revision = '',
  }: {
    source: string;
    revision?: string;
  }): Promise<DocumentSaved> => {
    if (revision === '') throw new Error('The host takes no empty revision.');
    backend.calls++;
    await backend.answering;
    if (backend.fails === 'before') throw new Error('away');
    if (backend.fails === 'refused') throw hostRefusal(DOCUMENT_NOT_FOUND);
    const current = versionOf(backend.stored);
    if (current.revision !== revision && current.source !== source)
      return { kind: 'changed', current: { ...current, locator, title: '', share: null } };
    backend.stored = source;
    if (backend.fails === 'after') throw new Error('the answer was lost');
    return { kind: 'saved', locator, title: 'Plan', revision: hashText(source) };
  };
  const start = async (popoutAgentId: string | null = null) => {
    const account = new AbortController();
    const saves = createDocumentSaves({
      runningSince: { snapshots: running },
      clock,
      registry,
      desktop: {
        saveDocument,
        getDocument: async () => versionOf(backend.stored),
        popoutAgentId,
      } as unknown as ModuleDeps['desktop'],
      session: {
        isDisposed: false,
        accountSlot: createCell<string | null>('slot'),
        accountScope: () => account.signal,
      },
    });
    await saves.restore('slot');
    return Object.assign(saves, { account });
  };
  /** Until the given function is called. */
  const holdAnswers = () => {
    const { promise, resolve } = Promise.withResolvers<void>();
    backend.answering = promise;
    return resolve;
  };
  const hasCalls = (calls: number) => expect.poll(() => backend.calls, { interval: 1 }).toBe(calls);
  return { clock, running, backend, start, holdAnswers, hasCalls };
}

test('a quick second save builds on the first one, also when somebody else has written', async () => {
  const { backend, start, holdAnswers, hasCalls } = open('One.\n\nTwo.\n');
  const writer = (await start()).openWriter(locator);
  writer.noteShown(versionOf('One.\n\nTwo.\n'));
  backend.stored = 'One.\n\nTwo.\n\nTheirs.\n';
  const answer = holdAnswers();
  const first = writer.save('One a.\n\nTwo.\n');
  await hasCalls(1);
  const second = writer.save('One a b.\n\nTwo.\n');
  answer();
  expect(await first).toMatchObject({ kind: 'saved', hasDoubled: false });
  expect(await second).toMatchObject({ version: { source: 'One a b.\n\nTwo.\n\nTheirs.\n' } });
  expect(backend.stored).toBe('One a b.\n\nTwo.\n\nTheirs.\n');
});

test('who types on over a slow line finds each word once, and waits for the newest text alone', async () => {
  const { backend, start, holdAnswers, hasCalls } = open('One.\n');
  const writer = (await start()).openWriter(locator);
  writer.noteShown(versionOf('One.\n'));
  const answerFirst = holdAnswers();
  const first = writer.save('One a.\n');
  await hasCalls(1);
  const [overtaken, second] = [writer.save('One a b.\n'), writer.save('One a b c.\n')];
  const answerSecond = holdAnswers();
  answerFirst();
  await first;
  await hasCalls(2);
  // The page tells of the first only now, while the second is on its way.
  writer.noteShown(versionOf('One a.\n'));
  const third = writer.save('One a b c d.\n');
  answerSecond();
  expect(await Promise.all([overtaken, second, third])).toMatchObject([
    { kind: 'overtaken' },
    { kind: 'saved' },
    { kind: 'saved', hasDoubled: false },
  ]);
  expect(backend.stored).toBe('One a b c d.\n');
});

test('who closes a document and opens it again before all is saved takes out for good what they take out', async () => {
  const { backend, start, holdAnswers, hasCalls } = open('One.\n');
  const saves = await start();
  const before = saves.openWriter(locator);
  before.noteShown(versionOf('One.\n'), true);
  const answer = holdAnswers();
  void before.save('One a.\n');
  await hasCalls(1);
  void before.save('One a b.\n');
  before.close();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('One.\n'), true);
  writer.goOn();
  const saved = writer.save('One b.\n');
  answer();
  expect(await saved).toMatchObject({ kind: 'saved', hasDoubled: false });
  expect(backend.stored).toBe('One b.\n');
});

test('what a Bot adds stays while its user closes a document and opens it again before all is saved', async () => {
  const { backend, running, start, holdAnswers, hasCalls } = open('Mine.\n\nTheirs.\n');
  running.set(new Map([['bot', 1]]));
  const saves = await start();
  const before = saves.openWriter(locator);
  before.noteShown(versionOf(backend.stored), true);
  backend.stored = 'Mine.\n\nTheirs. One.\n';
  await before.save('Mine. A.\n\nTheirs.\n');
  const answer = holdAnswers();
  const saved = before.save('Mine. A. B.\n\nTheirs.\n');
  await hasCalls(3);
  before.close();
  const writer = saves.openWriter(locator);
  writer.noteShown(saves.find(locator)!.base, true);
  writer.goOn();
  backend.stored = 'Mine. A.\n\nTheirs. One. Two.\n';
  answer();
  await saved;
  expect(backend.stored).toBe('Mine. A. B.\n\nTheirs. One. Two.\n');
});

test.each([
  ['takes nothing back that was saved since', 'before', 'The moth flies at night, alone.'],
  ['and was asked after that was saved, has changed it', 'after', 'The moth, alone.'],
])('a Bot that writes a text without the last words %s', async (_, begins, line) => {
  const read = 'Four posters.\n\nThe moth.\n';
  const { clock, running, backend, start } = open(read);
  const writer = (await start()).openWriter(locator);
  const begin = (...bots: string[]) => running.set(new Map(bots.map((id) => [id, clock.now()])));
  writer.noteShown(versionOf(read), true);
  await clock.advance(30_000);
  // Another one may have come to rest before.
  begin(begins === 'before' ? 'bot' : 'other');
  await writer.save(read.replace('moth', 'moth flies at night'));
  writer.noteShown(versionOf(backend.stored));
  if (begins === 'after') begin();
  await clock.advance(5000);
  begin('bot');
  backend.stored = read.replace('Four', 'Five');
  // The window may hear first that the Bot has come to rest.
  begin();
  await writer.save(read.replace('moth', 'moth flies at night, alone'));
  expect(backend.stored).toBe(`Five posters.\n\n${line}\n`);
});

test.each([
  ['rewords what was just typed', 'One.\n\nThe moth is awake at night.\n\nTwo.\n', 'typed'],
  ['takes it out', 'One.\n\n\n\nTwo.\n', 'typed'],
  ['writes in the same place', 'One.\n\nMore to come.\n\nTwo.\n', 'read'],
  ['changes another one, too', 'Uno.\n\nThe moth is awake at night.\n\nTwo.\n', 'read'],
])('while another Bot works on, one that %s has read what fits', async (_, theirs, base) => {
  const texts: Record<string, string> = {
    read: 'One.\n\nTwo.\n',
    typed: 'One.\n\nSee how the moth flies around when it is dark.\n\nTwo.\n',
  };
  const { running, start } = open(texts.read!);
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf(texts.read!), true);
  running.set(new Map([['other', 0]]));
  await writer.save(texts.typed!);
  running.set(new Map(['other', 'asked'].map((id) => [id, 0])));
  expect(saves.baseWith(locator, texts.typed!, theirs)).toBe(texts[base]);
});

test('what somebody takes out once no Bot is at work stays out', async () => {
  const { clock, running, start } = open('Four posters.\n');
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('Four posters.\n'), true);
  running.set(new Map([['bot', clock.now()]]));
  const typed = 'Four posters. They hang.\n';
  await writer.save(typed);
  running.set(new Map());
  await clock.advance(10_000);
  expect(saves.baseWith(locator, typed, 'Five posters.\n')).toBe(typed);
});

test('what was typed while a Bot worked stays, also once the page is closed', async () => {
  const { clock, running, backend, start } = open('Four posters.\n');
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('Four posters.\n'), true);
  running.set(new Map([['bot', clock.now()]]));
  await writer.save('Four posters hang.\n');
  saves.noteWritten(locator);
  writer.close();
  backend.stored = 'Five posters.\n';
  saves.noteWritten(locator);
  await expect.poll(() => backend.stored).toBe('Five posters hang.\n');
  const { calls } = backend;
  saves.noteWritten(locator);
  await expect.poll(() => saves.isSettled(locator)).toBe(true);
  expect(backend.calls).toBe(calls);
});

test('what was typed while a Bot worked stays, also when it was saved only after a restart', async () => {
  const { running, backend, start } = open('Four posters.\n');
  running.set(new Map([['bot', 1]]));
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf(backend.stored), true);
  backend.fails = 'before';
  await writer.save('Four posters hang.\n');
  writer.close();
  saves.reset();
  backend.fails = '';
  const later = await start();
  await later.retry(locator);
  backend.stored = 'Five posters.\n';
  later.noteWritten(locator);
  await expect.poll(() => backend.stored).toBe('Five posters hang.\n');
});

test.each([
  ['rest', [], 'Five posters.\n', 'Five posters hang there now.\n'],
  ['begin anew', ['bot'], 'Four posters hang high.\n', 'Four posters hang there now high.\n'],
])('a Bot that only seems to %s while the line fails takes nothing back', async (_, bots, theirs, both) => {
  const { clock, running, backend, start } = open('Four posters.\n');
  const writer = (await start()).openWriter(locator);
  writer.noteShown(versionOf('Four posters.\n'), true);
  running.set(new Map([['bot', clock.now()]]));
  await writer.save('Four posters hang.\n');
  running.set(new Map());
  await clock.advance(10_000);
  backend.fails = 'before';
  await writer.save('Four posters hang there.\n');
  await clock.advance(10_000);
  running.set(new Map(bots.map((id) => [id, clock.now()])));
  backend.fails = '';
  await writer.save('Four posters hang there.\n');
  backend.stored = theirs;
  await writer.save('Four posters hang there now.\n');
  expect(backend.stored).toBe(both);
});

test('what was typed in another window is kept by that one alone, or it would come twice', async () => {
  const { running, start } = open('One.\n');
  running.set(new Map([['bot', 0]]));
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('One.\n'), true);
  writer.noteShown(versionOf('One. Two.\n'));
  expect(saves.baseWith(locator, 'One. Two.\n', 'Uno.\n')).toBe('One. Two.\n');
});

test('a save whose answer was lost is no change of somebody else’s', async () => {
  const { backend, start } = open('One.');
  const writer = (await start()).openWriter(locator);
  writer.noteShown(versionOf('One.'));
  backend.fails = 'after';
  expect(await writer.save('One a.')).toMatchObject({ kind: 'failed' });
  backend.fails = 'before';
  for (let words = 1; words < 50; words++) await writer.save(`One${' b'.repeat(words)}.`);
  backend.fails = '';
  expect(await writer.save('One b c.')).toMatchObject({ kind: 'saved', hasDoubled: false });
  expect(backend.stored).toBe('One b c.');
});

test('who types on without a line after an answer was lost finds each word once, also after a restart', async () => {
  const { backend, start } = open('One.\n');
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('One.\n'));
  backend.fails = 'after';
  await writer.save('One a b.\n');
  backend.fails = 'before';
  await writer.save('One a b c.\n');
  writer.close();
  saves.reset();
  const later = await start();
  await later.retry(locator);
  backend.fails = '';
  await later.retry(locator);
  expect(backend.stored).toBe('One a b c.\n');
});

test('what couldn’t be saved outlives the page and the app, and is tried again', async () => {
  const { backend, start } = open('One.\n');
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('One.\n'));
  backend.fails = 'before';
  await writer.save('# Plan\n\nOne.\n');
  writer.close();
  expect(saves.unsaved.get()).toMatchObject([{ title: 'Plan', status: 'failed' }]);

  saves.reset();
  const later = await start();
  expect(later.find(locator)).toMatchObject({ source: '# Plan\n\nOne.\n', status: 'failed' });
  backend.fails = '';
  backend.stored = 'One.\nTheirs.\n';
  expect(await later.retry(locator)).toMatchObject({ kind: 'saved' });
  expect(backend.stored).toBe('# Plan\n\nOne.\nTheirs.\n');
  expect(later.unsaved.get()).toEqual([]);
  expect((await start()).unsaved.get()).toEqual([]);
});

test('what was written into a deleted document is kept, and not sent again and again', async () => {
  const { backend, start } = open('One.');
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('One.'), true);
  backend.fails = 'refused';
  await writer.save('One a.');
  writer.close();
  saves.connect();
  expect(saves.unsaved.get()).toMatchObject([{ source: 'One a.', status: 'refused' }]);
  expect(backend.calls).toBe(1);
  saves.forget(locator);
  expect(saves.unsaved.get()).toEqual([]);
});

test('what a pop-out couldn’t save is its own until it closes, and then the main window’s', async () => {
  const { backend, start } = open('One.');
  const [main, popout] = [await start(), await start('bot')];
  const writer = popout.openWriter(locator);
  writer.noteShown(versionOf('One.'), true);
  backend.fails = 'before';
  await writer.save('One a.');
  await main.restore('slot');
  expect(main.unsaved.get()).toEqual([]);
  popout.reset();
  backend.fails = '';
  await main.restore('slot');
  main.connect();
  await expect.poll(() => backend.stored).toBe('One a.');
});

test('what a pop-out couldn’t save of a document that is open here too is neither written over nor lost', async () => {
  const { backend, start } = open('One.\n\nTwo.\n');
  const [main, popout] = [await start(), await start('bot')];
  const [here, there] = [main, popout].map((saves) => saves.openWriter(locator)) as [
    DocumentWriter,
    DocumentWriter,
  ];
  for (const writer of [here, there]) writer.noteShown(versionOf('One.\n\nTwo.\n'), true);
  backend.fails = 'before';
  await there.save('One.\n\nTwo there.\n');
  backend.fails = '';
  await here.save('One here.\n\nTwo.\n');
  popout.reset();
  main.lookAgain();
  await expect.poll(() => backend.stored).toBe('One here.\n\nTwo there.\n');
  await expect.poll(async () => (await start()).unsaved.get()).toEqual([]);
});

test('what a pop-out saves while the main window looks for texts left behind isn’t saved again', async () => {
  const { backend, start, holdAnswers, hasCalls } = open('One.');
  const [main, popout] = [await start(), await start('bot')];
  const writer = popout.openWriter(locator);
  writer.noteShown(versionOf('One.'), true);
  for (let turns = 0; turns < 40; turns++) {
    const answer = holdAnswers();
    const saved = writer.save(`One ${turns}.`);
    await hasCalls(turns + 1);
    const looked = main.restore('slot');
    for (let turn = 0; turn < turns; turn++) await Promise.resolve();
    answer();
    await Promise.all([saved, looked]);
    expect(main.unsaved.get()).toEqual([]);
  }
  expect(backend.calls).toBe(40);
});

test('a page that closes after its account has left gives nothing to the next one', async () => {
  const { backend, start } = open('One.');
  const saves = await start();
  const writer = saves.openWriter(locator);
  writer.noteShown(versionOf('One.'), true);
  saves.account.abort();
  expect(await writer.save('One a.')).toMatchObject({ kind: 'failed' });
  expect([saves.unsaved.get(), backend.stored]).toEqual([[], 'One.']);
});

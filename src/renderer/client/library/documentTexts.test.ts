import { expect, test, vi } from 'vitest';
import { DOCUMENT_INVALID, DOCUMENT_NOT_FOUND, type DocumentSaved } from '../../../contracts/host/library.ts';
import { delayWith } from '../../../foundation/clock.ts';
import { hashText } from '../../../foundation/hashText.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createRandom } from '../../platform/mascot/geometry/random.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { registryOver } from '../testing/storedTexts.ts';
import { hostRefusal } from '../transport/failures.ts';
import { createDocumentTexts } from './documentTexts.ts';
import type { DocumentNews } from './documentText.ts';

const locator = { storeId: 'store', documentId: 'plan' };
const snapshotOf = (source: string) => ({
  locator,
  title: '',
  source,
  revision: hashText(source.trimEnd()),
  share: null,
});

type Texts = Awaited<ReturnType<ReturnType<typeof store>['start']>>;

/** A stored document, and the windows that open it. `wait` is how long everything takes on its way. */
function store(stored: string, wait = async () => {}) {
  const clock = createManualClock();
  const running = createCell<ReadonlyMap<string, number>>(new Map());
  const disk = new Map<string, string>();
  const registry = registryOver(disk);
  const windows = new Set<Texts>();
  const backend = {
    stored,
    saves: [] as string[],
    reads: 0,
    failure: null as Error | null,
    losesAnswer: false,
    failsRead: false,
  };
  const write = (source: string) => {
    backend.stored = source;
    for (const texts of windows) void wait().then(() => texts.noteWritten(locator));
  };
  const desktop = {
    async getDocument() {
      backend.reads++;
      await wait();
      if (backend.failsRead) throw new Error('away');
      const snapshot = snapshotOf(backend.stored);
      await wait();
      return snapshot;
    },
    async saveDocument({ source, revision }: { source: string; revision: string }): Promise<DocumentSaved> {
      backend.saves.push(source);
      await wait();
      if (backend.failure) throw backend.failure;
      const current = snapshotOf(backend.stored);
      const isTaken = current.revision === revision;
      if (isTaken) write(source);
      await wait();
      if (backend.losesAnswer) throw new Error('The answer was lost.');
      return isTaken ? { kind: 'saved', ...snapshotOf(source) } : { kind: 'changed', current };
    },
  };
  const copies: { source: string }[] = [];
  async function start(popoutAgentId: string | null = null) {
    let account = new AbortController();
    const texts = createDocumentTexts({
      clock,
      registry,
      runningSince: { snapshots: running },
      desktop: { ...desktop, popoutAgentId } as unknown as ModuleDeps['desktop'],
      documentCopies: { note: copies.push.bind(copies) },
      session: {
        isDisposed: false,
        accountSlot: createCell<string | null>('slot'),
        accountScope: () => account.signal,
      },
    });
    await texts.restore('slot');
    const end = () => {
      windows.delete(started);
      account.abort();
      texts.reset();
    };
    const comeBack = () => {
      account = new AbortController();
      return texts.restore('slot');
    };
    const started = Object.assign(texts, { end, comeBack });
    windows.add(started);
    return started;
  }
  return { clock, running, backend, write, copies, disk, start };
}

/** A page with an editor, which takes nothing in the middle of a letter. */
function openPage(texts: Texts) {
  const text = texts.textOf(locator);
  const endPage = texts.openPage(locator);
  let attached: ReturnType<typeof text.attach> | null = null;
  const news: (DocumentNews | null)[] = [];
  const page = { typed: '', isOpen: true, isReady: false, isComposing: false };
  const show = (change: () => string) => (page.isComposing ? null : (page.typed = change()));
  const ready = text.read(undefined).then(() => {
    if (!page.isOpen) return;
    Object.assign(page, { typed: text.source(), isReady: true });
    attached = text.attach({
      common: page.typed,
      editor: { read: () => page.typed, show },
      onNews: news.push.bind(news),
    });
  });
  return Object.assign(page, {
    news,
    ready,
    type(before: string, after: string) {
      page.typed = page.typed.replace(before, after);
      attached!.noteEdit();
    },
    close() {
      page.isOpen = false;
      endPage();
      attached?.detach();
    },
  });
}

async function open(stored: string) {
  const world = store(stored);
  const texts = await world.start();
  const page = openPage(texts);
  await page.ready;
  return { ...world, texts, page };
}

/** Somebody types, closes the page and opens it, while a Bot writes texts that it began before. Gives what went wrong. */
async function writeTogether(seed: number): Promise<string[]> {
  const random = createRandom(seed);
  const [mine, theirs] = ['Mine is the first line here.', 'Theirs is the last line here.'];
  const wait = (mostMs = 1500): Promise<void> => delayWith(clock, random() * mostMs);
  const { clock, running, backend, write, start } = store(`${mine}\n\nOne between.\n\n${theirs}\n`, wait);
  running.set(new Map([['bot', 0]]));
  const words: string[] = [];
  const withWord = (line: string, word: string) => {
    words.push(word);
    return `${line} ${word}`;
  };
  let isOver = false;
  void (async () => {
    for (let turn = 0; !isOver; turn++) {
      const read = backend.stored;
      await wait(8000);
      if (!isOver) write(read.replace(theirs, withWord(theirs, `theirs${turn}z added`)));
      await wait(8000);
    }
  })();
  const texts = await start();
  let page = openPage(texts);
  for (let step = 0; step < 14; step++) {
    await clock.advance(random() * (random() < 0.3 ? 100 : 4000));
    backend.losesAnswer = random() < 0.1;
    if (!page.isOpen) page = openPage(texts);
    else if (random() < 0.3) page.close();
    else if (page.isReady) page.type(mine, withWord(mine, `mine${step}z typed`));
  }
  [isOver, backend.losesAnswer] = [true, false];
  await clock.advance(30_000);
  texts.lookAgain();
  await clock.advance(30_000);
  const wrong = words.filter((word) => backend.stored.split(word).length !== 2);
  return page.isOpen && page.typed !== backend.stored ? [...wrong, 'shown'] : wrong;
}

test('whatever is typed while a Bot writes stays, however pages close and open over a bad line', async () => {
  for (let seed = 1; seed <= 100; seed++) expect(await writeTogether(seed), `seed ${seed}`).toEqual([]);
});

test('words deleted before everything is saved stay deleted, even if the page was closed meanwhile', async () => {
  const answers: (() => void)[] = [];
  const { clock, backend, start } = store('One.\n', () => new Promise((resolve) => answers.push(resolve)));
  const answerAll = async () => {
    while (answers.length > 0) {
      answers.splice(0).forEach((answer) => answer());
      await clock.advance(1);
    }
  };
  const texts = await start();
  const before = openPage(texts);
  await answerAll();
  before.type('One', 'One a');
  await clock.advance(1000);
  before.type('One a', 'One a b');
  before.close();
  const page = openPage(texts);
  await answerAll();
  page.type('One a b', 'One b');
  await clock.advance(1000);
  await answerAll();
  expect([backend.stored, page.typed]).toEqual(['One b.\n', 'One b.\n']);
});

test.each([
  ['stay if it was asked before they were saved', 'before', 'The moth flies at night, alone.'],
  ['go if it was asked after they were saved', 'after', 'The moth, alone.'],
])('words that a Bot’s new text lacks %s', async (_, begins, line) => {
  const read = 'Four posters.\n\nThe moth.\n';
  const { clock, running, backend, page } = await open(read);
  const begin = (...bots: string[]) => running.set(new Map(bots.map((id) => [id, clock.now()])));
  await clock.advance(30_000);
  // Another Bot may have finished before.
  begin(begins === 'before' ? 'bot' : 'other');
  page.type('moth', 'moth flies at night');
  await clock.advance(1000);
  if (begins === 'after') begin();
  await clock.advance(5000);
  begin('bot');
  backend.stored = read.replace('Four', 'Five');
  // The window may hear first that the Bot has finished.
  begin();
  page.type('at night', 'at night, alone');
  await clock.advance(1000);
  expect(backend.stored).toBe(`Five posters.\n\n${line}\n`);
});

test.each([
  ['', 'Five posters hang.\n'],
  [', when another computer takes it away', 'Five posters.\n'],
])(
  'what was typed while a Bot worked is put back once the page is closed, but not for ever%s',
  async (again, end) => {
    const { clock, running, backend, write, page } = await open('Four posters.\n');
    running.set(new Map([['bot', clock.now()]]));
    page.type('posters', 'posters hang');
    page.close();
    await clock.advance(1000);
    for (let turn = 0; turn < (again ? 20 : 1); turn++) {
      write('Five posters.\n');
      await clock.advance(1000);
    }
    expect(backend.stored).toBe(end);
    expect(backend.saves.length).toBeLessThan(15);
  },
);

test('what was typed while a Bot worked stays, also when it was saved only after a restart', async () => {
  const { clock, running, backend, write, texts, page, start } = await open('Four posters.\n');
  running.set(new Map([['bot', 1]]));
  backend.failure = new Error('away');
  page.type('posters', 'posters hang');
  page.close();
  await clock.advance(1000);
  texts.end();
  backend.failure = null;
  (await start()).connect();
  await expect.poll(() => backend.stored).toBe('Four posters hang.\n');
  write('Five posters.\n');
  await clock.advance(1000);
  expect(backend.stored).toBe('Five posters hang.\n');
});

test.each([
  ['rest', [], 'Five posters.\n', 'Five posters hang there now.\n'],
  ['begin anew', ['bot'], 'Four posters hang high.\n', 'Four posters hang there now high.\n'],
])('typed words stay if a Bot only seems to %s while the connection fails', async (_, bots, theirs, both) => {
  const { clock, running, backend, texts, page } = await open('Four posters.\n');
  running.set(new Map([['bot', clock.now()]]));
  page.type('posters', 'posters hang');
  await clock.advance(1000);
  running.set(new Map());
  await clock.advance(10_000);
  backend.failure = new Error('away');
  page.type('hang', 'hang there');
  await clock.advance(10_000);
  running.set(new Map(bots.map((id) => [id, clock.now()])));
  backend.failure = null;
  texts.noteReconnect();
  await expect.poll(() => backend.stored).toBe('Four posters hang there.\n');
  backend.stored = theirs;
  page.type('there', 'there now');
  await clock.advance(1000);
  expect(backend.stored).toBe(both);
});

test('a save whose answer was lost isn’t taken for somebody else’s change', async () => {
  const { clock, backend, page } = await open('One.');
  backend.losesAnswer = true;
  page.type('One', 'One a');
  await clock.advance(1000);
  [backend.losesAnswer, backend.failure] = [false, new Error('away')];
  page.type(' a', '');
  for (let words = 1; words < 50; words++) {
    page.type('One', 'One b');
    await clock.advance(1000);
  }
  backend.failure = null;
  page.type(page.typed, 'One b c.');
  await clock.advance(1000);
  expect([backend.stored, page.news]).toEqual(['One b c.', []]);
});

test('what can’t be saved outlives the page and the app, and goes out once the line is back', async () => {
  const { clock, backend, copies, texts, page, start } = await open('One.\n');
  backend.losesAnswer = true;
  page.type('One', '# Plan\n\nOne a');
  await clock.advance(1000);
  [backend.losesAnswer, backend.failure] = [false, new Error('away')];
  page.type('One a', 'One a b');
  page.close();
  await clock.advance(1000);
  expect(texts.unsaved.get()).toMatchObject([{ title: 'Plan', status: 'failed' }]);

  texts.end();
  const later = await start();
  expect(later.unsaved.get()).toMatchObject([{ source: '# Plan\n\nOne a b.\n', status: 'failed' }]);
  backend.failure = null;
  backend.stored += 'Theirs.\n';
  later.connect();
  await expect.poll(() => later.unsaved.get()).toEqual([]);
  expect(backend.stored).toBe('# Plan\n\nOne a b.\nTheirs.\n');
  expect(copies.at(-1)).toMatchObject({ source: backend.stored });
  later.end();
  expect((await start()).unsaved.get()).toEqual([]);
});

test('words being saved when their account left are sent once it is back in the same window', async () => {
  const { clock, backend, texts, page } = await open('One.');
  backend.failure = new Error('away');
  page.type('One', 'One a');
  page.close();
  await clock.advance(1000);
  texts.end();
  backend.failure = null;
  await texts.comeBack();
  texts.connect();
  await expect.poll(() => backend.stored).toBe('One a.');
  await expect.poll(() => texts.unsaved.get()).toEqual([]);
});

test('what was typed just before a window closes is stored on this computer', async () => {
  const { backend, disk, texts, page } = await open('One.');
  backend.failure = new Error('away');
  page.type('One', 'One a');
  await texts.storeLastWrites();
  expect([...disk.values()].join()).toContain('One a.');
});

test('what was typed just before its account left waits for its return', async () => {
  const { texts, backend, page } = await open('One.');
  page.type('One', 'One a');
  texts.end();
  page.close();
  await texts.comeBack();
  texts.connect();
  await expect.poll(() => backend.stored).toBe('One a.');
});

test.each([
  ['a save that arrives after its call has ended takes back nothing that was saved since', [], 'One a b c.'],
  ['a Bot can put back what couldn’t be saved at first', ['bot'], 'One a.'],
])('%s', async (_, bots, end) => {
  const { clock, running, backend, write, page } = await open('One.');
  backend.failure = new Error('timeout');
  page.type('One', 'One a');
  await clock.advance(1000);
  backend.failure = null;
  page.type('One a', 'One a b');
  await clock.advance(1000);
  page.type('One a b', 'One a b c');
  await clock.advance(1000);
  await clock.advance(5000);
  running.set(new Map(bots.map((id) => [id, clock.now()])));
  write('One a.');
  await clock.advance(1000);
  expect([backend.stored, page.typed]).toEqual([end, end]);
});

test('words whose save got no answer appear only once, even if a Bot has read them since', async () => {
  const { clock, backend, page } = await open('One.\n\nTwo.\n');
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  backend.losesAnswer = backend.failsRead = true;
  page.type('One', 'One a b');
  await clock.advance(1000);
  backend.losesAnswer = backend.failsRead = false;
  backend.stored = 'One a b.\n\nTwo, theirs.\n';
  page.type('One a b', 'One b c');
  await clock.advance(10_000);
  expect(backend.stored).toBe('One b c.\n\nTwo, theirs.\n');
});

test.each([
  ['', false],
  [', and an older text comes on the way', true],
])(
  'words that a Bot’s new text lacks stay, even if it is read only as the next Bot works%s',
  async (_, isReading) => {
    let wayMs = 0;
    const { clock, running, backend, write, start } = store('Four posters.\n', async () => {
      if (wayMs > 0) await delayWith(clock, wayMs);
    });
    const texts = await start();
    const page = openPage(texts);
    await page.ready;
    running.set(new Map([['bot', 1]]));
    page.type('posters', 'posters hang');
    await clock.advance(1000);
    vi.spyOn(console, 'error').mockImplementationOnce(() => {});
    if (isReading) {
      wayMs = 100;
      texts.noteWritten(locator);
      await clock.advance(150);
      wayMs = 1;
    }
    backend.failsRead = true;
    write('Five posters.\n');
    await clock.advance(1000);
    wayMs = 0;
    running.set(new Map());
    await clock.advance(10_000);
    running.set(new Map([['bot', 2]]));
    backend.failsRead = false;
    page.type('hang', 'hang there');
    await clock.advance(1000);
    expect(backend.stored).toBe('Five posters hang there.\n');
  },
);

test('an open page tries again by itself, with time or as soon as the line is back', async () => {
  const { clock, backend, texts, page } = await open('Plan');
  backend.failure = new Error('away');
  page.type('Plan', 'Plan A');
  await clock.advance(10_000);
  expect(backend.saves.length).toBeGreaterThan(1);
  backend.failure = null;
  texts.noteReconnect();
  await expect.poll(() => backend.stored).toBe('Plan A');
  page.close();
  expect(clock.pendingMs()).toEqual([]);
});

test('a window that closes before it has read a document keeps the copy of an earlier window', async () => {
  const { backend, copies, start } = store('One.');
  const texts = await start();
  texts.textOf(locator);
  await texts.storeLastWrites();
  expect(copies).toEqual([]);
  const page = openPage(texts);
  await page.ready;
  backend.failure = new Error('away');
  page.type('One', 'One a');
  texts.end();
  page.close();
  const known = copies.length;
  await texts.comeBack();
  await texts.storeLastWrites();
  expect([texts.unsaved.get().length, copies.length]).toEqual([1, known]);
});

test('an older copy undoes nothing that was typed or saved since, and isn’t stored as a new one', async () => {
  const { clock, backend, copies, texts, page } = await open('One.');
  const text = texts.textOf(locator);
  const copyOf = (source: string, readAtMs = clock.now()) => ({ ...snapshotOf(source), readAtMs });
  backend.failure = new Error('away');
  page.type('One', 'One a');
  page.close();
  await clock.advance(1000);
  text.takeCopy(copyOf('Uno.'));
  expect(text.source()).toBe('One a.');
  backend.failure = null;
  await text.save();
  text.takeCopy(copyOf('One.', clock.now() - 1000));
  expect(text.source()).toBe('One a.');
  await clock.advance(1000);
  const known = copies.length;
  text.takeCopy(copyOf('One a. Another window has read this.'));
  text.flush();
  expect([text.source(), copies.length]).toEqual(['One a. Another window has read this.', known]);
});

test('words typed and deleted again while others’ changes come in leave nothing unsaved', async () => {
  const { clock, write, texts, page } = await open('One.\n\nTwo.\n');
  page.type('One', 'One a');
  write('One.\n\nTwo b.\n');
  await clock.advance(100);
  expect(texts.unsaved.get()).toHaveLength(1);
  page.type('One a', 'One');
  await clock.advance(1000);
  expect(texts.unsaved.get()).toEqual([]);
});

test('only looking at a document never saves it, even if the editor would write it differently', async () => {
  const { clock, backend, texts, page } = await open('Plan');
  page.typed = 'Plan, as the editor would write it';
  texts.textOf(locator).flush();
  texts.noteReconnect();
  page.close();
  await clock.advance(100_000);
  expect(backend.saves).toEqual([]);
});

test('a text that the backend refuses is kept, and sent again only after a change, or when asked for', async () => {
  const { clock, backend, texts, page } = await open('Plan');
  backend.failure = hostRefusal(DOCUMENT_INVALID, 'At most 10 characters.');
  page.type('Plan', 'Plan, too long');
  await clock.advance(100_000);
  texts.lookAgain();
  await clock.advance(1000);
  expect(backend.saves).toEqual(['Plan, too long']);
  expect(page.news).toEqual([{ kind: 'invalid', reason: 'At most 10 characters.' }]);
  await texts.textOf(locator).save({ isAskedFor: true });
  backend.failure = null;
  page.type(', too long', ' B');
  await clock.advance(1000);
  expect(backend.saves).toEqual(['Plan, too long', 'Plan, too long', 'Plan B']);
  expect(page.news.at(-1)).toBeNull();

  backend.failure = hostRefusal(DOCUMENT_NOT_FOUND);
  page.type('B', 'C');
  page.close();
  await clock.advance(1000);
  expect(texts.unsaved.get()).toMatchObject([{ source: 'Plan C', status: 'refused' }]);
  texts.textOf(locator).forget();
  texts.lookAgain();
  await clock.advance(1000);
  expect([texts.unsaved.get(), backend.saves.length]).toEqual([[], 4]);
});

test('a text that was copied away is saved like any other once it is pasted back', async () => {
  const { clock, backend, texts, page } = await open('Plan');
  backend.failure = hostRefusal(DOCUMENT_NOT_FOUND);
  page.type('Plan', 'Plan A');
  await clock.advance(1000);
  texts.textOf(locator).forget();
  page.close();
  backend.failure = null;
  const again = openPage(texts);
  await again.ready;
  again.type('Plan', 'Plan A');
  again.close();
  await clock.advance(1000);
  expect(backend.stored).toBe('Plan A');
});

test('trailing blank lines that the backend drops don’t count as somebody’s change', async () => {
  const { clock, backend, write, page } = await open('One.');
  page.type('One.', 'One a.\n');
  await clock.advance(1000);
  write(backend.stored.trimEnd());
  await clock.advance(1000);
  expect([page.typed, page.news]).toEqual(['One a.\n', []]);
});

test('a text that a Bot writes many times a second is read again only after the last read has answered', async () => {
  const wait = (): Promise<void> => delayWith(clock, 200);
  const { clock, backend, write, start } = store('0', wait);
  const page = openPage(await start());
  await clock.advance(1000);
  for (let turn = 1; turn <= 20; turn++) {
    write(`${turn}`);
    await clock.advance(50);
  }
  await clock.advance(2000);
  expect(page.typed).toBe('20');
  expect(backend.reads).toBeLessThan(8);
});

test('others’ changes show though a read of them failed', async () => {
  const { clock, backend, write, texts, page } = await open('Plan');
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  backend.failsRead = true;
  write('Plan A');
  await clock.advance(1000);
  expect(page.typed).toBe('Plan');
  backend.failsRead = false;
  texts.noteReconnect();
  await expect.poll(() => page.typed).toBe('Plan A');
});

test.each([
  ['is saved half composed', 200, 2500],
  ['was saved half composed', 1200, 2500],
  ['is composed quickly', 100, 300],
])('a word that %s appears only once, however often others write meanwhile', async (_, first, second) => {
  const { clock, backend, write, page } = await open('Four posters and one surprise.\n');
  page.isComposing = true;
  page.type('surprise', 'surpriseにほ');
  await clock.advance(first);
  write(backend.stored.replace('Four', 'Five'));
  await clock.advance(second);
  write(backend.stored.replace('Five', 'Six'));
  page.type('にほ', 'にほん');
  await clock.advance(300);
  page.isComposing = false;
  page.type('にほん', '日本');
  await clock.advance(5000);
  const wanted = 'Six posters and one surprise日本.\n';
  expect([backend.stored, page.typed]).toEqual([wanted, wanted]);
});

test.each([
  ['saved', null],
  ['not saved either', new Error('away')],
])('what a closed pop-out couldn’t save is merged with what the main window has %s', async (_, failure) => {
  const { clock, backend, start } = store('One.\n\nTwo.\n');
  const [main, popout] = [await start(), await start('bot')];
  const [here, there] = [openPage(main), openPage(popout)];
  await Promise.all([here.ready, there.ready]);
  backend.failure = new Error('away');
  // Only marks and punctuation change, so no word tells whether this has arrived.
  there.type('Two.', '**Two!**');
  await clock.advance(1000);
  await main.restore('slot');
  expect(main.unsaved.get()).toEqual([]);
  popout.end();
  backend.failure = failure;
  here.type('One', 'One here');
  await clock.advance(1000);
  backend.failure = new Error('away');
  main.lookAgain();
  await expect.poll(() => here.typed).toBe('One here.\n\n**Two!**\n');
  backend.failure = null;
  main.lookAgain();
  await expect.poll(() => backend.stored).toBe('One here.\n\n**Two!**\n');
  await expect.poll(async () => (await start()).unsaved.get()).toEqual([]);
});

test('what a pop-out couldn’t save is saved as soon as it closes, even if the main window had focus before', async () => {
  const { clock, backend, start } = store('One.');
  const [main, popout] = [await start(), await start('bot')];
  const page = openPage(popout);
  await page.ready;
  backend.failure = new Error('away');
  page.type('One', 'One a');
  await clock.advance(1000);
  main.lookAgain();
  await clock.advance(1000);
  expect(main.unsaved.get()).toEqual([]);
  backend.failure = null;
  popout.end();
  await expect.poll(() => backend.stored).toBe('One a.');
  expect(main.unsaved.get()).toEqual([]);
});

test('what a pop-out was saving as it closed appears once, even if the main window knows an older text', async () => {
  const { clock, backend, write, start } = store('One.');
  const [main, popout] = [await start(), await start('bot')];
  const before = openPage(main);
  await before.ready;
  before.close();
  const page = openPage(popout);
  await page.ready;
  page.type('One', 'One a');
  await clock.advance(1000);
  backend.failure = new Error('The window has gone.');
  page.type('One a', 'One a b');
  await clock.advance(1000);
  page.type('One a b', 'One a b c');
  await popout.storeLastWrites();
  popout.end();
  write('One a b.');
  backend.failure = null;
  main.lookAgain();
  await expect.poll(() => main.unsaved.get()).toEqual([]);
  await expect.poll(() => backend.stored).toBe('One a b c.');
});

test.each([
  ['', false],
  [', also if another window has read the wrong one', true],
])(
  'a word that was corrected during its save, just before the window closed, stays corrected%s',
  async (_, isRead) => {
    let wayMs = 0;
    const { clock, backend, start } = store('One.', () => delayWith(clock, wayMs));
    const [main, popout] = [await start(), await start('bot')];
    const page = openPage(popout);
    await clock.advance(1);
    wayMs = 100;
    page.type('One', 'One at 10');
    await clock.advance(950);
    expect(backend.stored).toBe('One at 10.');
    page.type('10', '11');
    await popout.storeLastWrites();
    popout.end();
    if (isRead) openPage(main);
    await clock.advance(1000);
    main.lookAgain();
    await vi.waitFor(async () => {
      await clock.advance(1000);
      expect([backend.stored, main.unsaved.get()]).toEqual(['One at 11.', []]);
    });
  },
);

test('what a pop-out saved stays when the main window takes over its unsaved words without having read it', async () => {
  const { clock, backend, start } = store('One.\n\nTwo.\n\nThree.\n');
  const [main, popout] = [await start(), await start('bot')];
  const [here, there] = [openPage(main), openPage(popout)];
  await Promise.all([here.ready, there.ready]);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  backend.failsRead = true;
  there.type('One', 'One a');
  await clock.advance(1000);
  backend.losesAnswer = true;
  there.type('Two', 'Two b');
  await clock.advance(1000);
  here.type('Three', 'Three c');
  popout.end();
  backend.losesAnswer = backend.failsRead = false;
  main.lookAgain();
  await vi.waitFor(async () => {
    await clock.advance(1000);
    expect([backend.stored, main.unsaved.get()]).toEqual(['One a.\n\nTwo b.\n\nThree c.\n', []]);
  });
});

test('what a Bot wrote since a pop-out closed is kept along with what the pop-out couldn’t save', async () => {
  const { clock, running, backend, write, start } = store('One.\n\nTwo.\n');
  const [main, popout] = [await start(), await start('bot')];
  running.set(new Map([['bot', 1]]));
  const [shown, page] = [openPage(main), openPage(popout)];
  await Promise.all([shown.ready, page.ready]);
  page.type('One', 'One a');
  await clock.advance(1000);
  backend.failure = new Error('away');
  page.type('One a', 'One a b');
  await popout.storeLastWrites();
  popout.end();
  await clock.advance(1000);
  write('One a.\n\nTwo, theirs.\n');
  await expect.poll(() => shown.typed).toContain('theirs');
  backend.stored = 'One a.\n\nTwo, theirs, and more.\n';
  backend.failure = null;
  main.lookAgain();
  await expect.poll(() => backend.stored).toBe('One a b.\n\nTwo, theirs, and more.\n');
});

test('what a pop-out saves while the main window looks for texts left behind isn’t saved again', async () => {
  const { backend, start } = store('One.');
  const [main, popout] = [await start(), await start('bot')];
  const page = openPage(popout);
  await page.ready;
  for (let turns = 0; turns < 40; turns++) {
    page.type(page.typed, `One ${turns}.`);
    const saved = popout.textOf(locator).save();
    const looked = main.restore('slot');
    for (let turn = 0; turn < turns; turn++) await Promise.resolve();
    await Promise.all([saved, looked]);
    expect(main.unsaved.get()).toEqual([]);
  }
  expect(backend.saves.length).toBe(40);
});

test('a page that closes after its account has left gives nothing to the next one', async () => {
  const { clock, backend, copies, texts, page } = await open('One.');
  const known = copies.length;
  page.type('One', 'One a');
  texts.end();
  page.close();
  await clock.advance(10_000);
  expect([texts.unsaved.get(), backend.stored, copies.length]).toEqual([[], 'One.', known]);
});

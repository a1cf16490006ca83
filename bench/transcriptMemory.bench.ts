import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { readerOf } from '../e2e/harness/reader.ts';
import { withApp } from '../e2e/harness/withApp.ts';
import { realClock } from '../src/foundation/clock.ts';
import { createConversation } from '../src/renderer/client/transcript/testing/testTranscripts.ts';
import { createTranscriptStore } from '../src/renderer/client/transcript/transcriptStore.ts';
import { checkRatio } from './ratio.ts';

setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

function heapMegabytes(): number {
  collectGarbage();
  return process.memoryUsage().heapUsed / 2 ** 20;
}

let conversation = createConversation('', 0);
const store = createTranscriptStore({
  source: { getAgentTranscriptTail: async (read) => conversation.page(read) },
  clock: realClock,
});

/** Somebody opens a chat, scrolls to its start, watches it grow and leaves; then it goes on without them. */
async function visit(agentId: string) {
  conversation = createConversation(agentId, 300);
  const talk = () => {
    for (let count = 0; count < 100; count++)
      store.ingestEvent(conversation.append({ content: `${agentId} ${count} `.repeat(200) }));
  };
  const snapshots = store.snapshotsFor(agentId);
  const leave = snapshots.subscribe(() => {});
  await store.hydrateFromOpen(agentId, async (read) => conversation.page(read));
  while (snapshots.get().hasOlder) await snapshots.get().loadOlder('scroll');
  talk();
  if (snapshots.get().entries.length !== 400) throw new Error('The chat was not loaded');
  leave();
  talk();
}

async function growthBy(add: (chat: number) => unknown): Promise<number> {
  const before = heapMegabytes();
  for (let chat = 1; chat <= 200; chat++) await add(chat);
  return heapMegabytes() - before;
}

// From now on, each opened chat takes another one's place among those that stay loaded.
for (let chat = 1; chat <= 50; chat++) await visit(`early-${chat}`);
const left = await growthBy((chat) => visit(`bot-${chat}`));
const unread = await growthBy((chat) => store.snapshotsFor(`unread-${chat}`));
// The store keeps an empty thread for each chat. A few messages of each would already double that.
checkRatio('200 chats that were opened and left, and 200 that were never read', 'MB', [left], [unread], 1.5);
store.dispose();

// The bundler changes which closures share their variables, so the page as it is built has to be watched as well.
await withApp({ world: { history: 2_000 } }, async (app) => {
  const reader = readerOf(app);
  const devtools = await app.page.context().newCDPSession(app.page);
  await reader.open('Box Bot');
  await reader.loadPages(20);
  const pageMegabytes: number[] = [];
  for (let answer = 1; answer <= 10; answer++) {
    await reader.ask('stream 300');
    await reader.untilQuiet();
    if (answer > 1 && answer < 10) continue;
    await devtools.send('HeapProfiler.collectGarbage');
    pageMegabytes.push((await devtools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20);
  }
  checkRatio(
    'the page after 3,000 updates, and after 300',
    'MB',
    pageMegabytes.slice(1),
    pageMegabytes.slice(0, 1),
    1.5,
  );
});

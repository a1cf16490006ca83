import { afterEach, expect, test } from 'vitest';
import { row, startScriptedTail } from './testing/scriptedTail.ts';

type Scripted = ReturnType<typeof startScriptedTail>;
let started: Scripted[] = [];
const start = (...options: Parameters<typeof startScriptedTail>) => {
  const scripted = startScriptedTail(...options);
  started.push(scripted);
  return scripted;
};
afterEach(() => {
  for (const { tail } of started) tail.dispose();
  started = [];
});

const newest = { id: 'bot', limit: 10 };
const any = () => true;
/** Each event in short, such as "appended e3: version 12". */
const brief = ({ told }: Scripted) =>
  told.all.map((change) =>
    'entry' in change ? `${change.type} ${change.entry.id}: ${change.entry.content as string}` : change.type,
  );

/** A chat that was read, and whose stream has a cursor. */
async function open(scripted: Scripted, rows = [row(1, 11), row(2, 12)]) {
  scripted.state.rows = rows;
  await scripted.tail.openAgentTail(newest);
  await scripted.clock.advance(2_000);
  return scripted.streams.until(any, 2);
}

test('an interrupted replay leaves the cursor where it was, in whatever order its rows come', async () => {
  const scripted = start();
  const { clock, streams } = scripted;
  const first = await open(scripted);
  expect(first.cursors).toMatchObject([{ agentId: 'bot', generation: 1, afterUpdatedSeq: 12n }]);
  first.connect();
  first.rows([row(1, 20), row(3, 13)], { replay: true });
  await clock.advance(0);
  first.fail();
  await clock.advance(2_000);

  const second = await streams.until(any, 3);
  expect(second.cursors).toMatchObject([{ afterUpdatedSeq: 12n }]);
  second.connect();
  second.rows([row(1, 20), row(3, 13), row(4, 14)], { replay: true });
  second.heartbeat();
  await clock.advance(0);
  expect(brief(scripted)).toEqual([
    'updated e1: version 20',
    'appended e3: version 13',
    'appended e4: version 14',
  ]);
  second.fail();
  await clock.advance(2_000);
  expect((await streams.until(any, 4)).cursors).toMatchObject([{ afterUpdatedSeq: 20n }]);
});

test('a stream that doesn’t follow a chat yet may miss changes, so the next one brings all since the read', async () => {
  const scripted = start();
  const { clock, state, tail, streams } = scripted;
  state.rows = [row(1, 11)];
  await tail.openAgentTail(newest);
  const first = await streams.until(any);
  first.connect();
  first.rows([row(3, 13)]);
  await clock.advance(2_000);
  const second = await streams.until(any, 2);
  expect(second.cursors).toMatchObject([{ afterUpdatedSeq: 11n }]);
});

test('a row waits for a body that can’t be had, and holds up no other; a malformed one is left out', async () => {
  const scripted = start();
  const { clock, state, streams, lines } = scripted;
  const stream = await open(scripted);
  stream.rows([row(9, 99)]);
  stream.connect();
  stream.heartbeat();
  state.isListFailing = true;
  stream.rows([
    row(3, 13, { body: new TextEncoder().encode('{"kind":') }),
    row(4, 14),
    row(5, 15, { body: undefined, bodyOmitted: true }),
    row(2, 16),
  ]);
  await clock.advance(0);
  expect(brief(scripted)).toEqual(['updated e2: version 16', 'appended e4: version 14']);
  expect(lines.at(-1)).toBe(
    'server transcript omitted-body re-list for bot: 1 of 1 failed: [unavailable] The listing failed.',
  );
  stream.fail();
  await clock.advance(1_000);
  expect((await streams.until(any, 3)).cursors).toMatchObject([{ afterUpdatedSeq: 14n }]);
  state.isListFailing = false;
  state.rows = [row(5, 15)];
  await clock.advance(10_000);
  expect(brief(scripted).at(-1)).toBe('appended e5: version 15');
});

test('entries whose texts don’t arrive are reported once, up to a limit, and still asked for', async () => {
  const scripted = start();
  const { clock, state, reports } = scripted;
  const stream = await open(scripted);
  stream.connect();
  state.isListFailing = true;
  const missing = Array.from({ length: 30 }, (_, index) => 5 + index);
  stream.rows(missing.map((seq) => row(seq, 10 + seq, { body: undefined, bodyOmitted: true })));
  await clock.advance(5_000);
  const lost = () => reports.filter(({ kind }) => kind === 'tail-row-lost');
  expect(lost()).toEqual([]);
  await clock.advance(20_000);
  const facts = { agentId: 'bot', generation: 1, seq: 5, bodySource: 'listing', attempts: 5 };
  expect(lost()).toHaveLength(10);
  expect(lost()[0]).toEqual({ kind: 'tail-row-lost', ...facts });
  stream.rows([row(40, 50, { body: undefined, bodyOmitted: true })]);
  await clock.advance(400_000);
  expect(lost().slice(10)).toMatchObject([{ seq: 40 }]);
  state.isListFailing = false;
  state.rows = [row(5, 15)];
  await clock.advance(120_000);
  expect(brief(scripted).at(-1)).toBe('appended e5: version 15');
});

test('a silent stream is given up; after five failures the gateway serves the box again, for a while', async () => {
  const scripted = start({ legacyEnabled: true, bots: [] });
  const { clock, streams, activity, lines, tail } = scripted;
  (await streams.until(any)).connect();
  await clock.advance(0);
  expect([activity, tail.isActive({ agentId: 'of-the-box' })]).toEqual([[true], true]);
  await clock.advance(45_000);
  expect(lines.at(-1)).toBe(
    'server transcript tail dropped (attempt 1): server transcript stream went silent; no frame or heartbeat before the stall watchdog fired',
  );
  for (const number of [2, 3, 4, 5]) {
    await clock.advance(16_000);
    (await streams.until(any, number)).fail();
  }
  await clock.advance(0);
  expect([activity, tail.isActive()]).toEqual([[true, false], false]);
  expect(lines.at(-1)).toBe(
    'server transcript tail falling back to the gateway for BOX agents until recovery: 5 consecutive stream failures',
  );
  await clock.advance(5 * 60_000);
  (await streams.until(any, 6)).connect();
  await clock.advance(0);
  expect(activity).toEqual([true, false, true]);
});

test('a stream that speaks once a minute is taken for silent only the first time', async () => {
  const { clock, streams } = start({ legacyEnabled: true });
  (await streams.until(any)).connect();
  await clock.advance(60_000);
  const stream = await streams.until(any, 2);
  stream.connect();
  for (let minute = 0; minute < 3; minute++) {
    await clock.advance(60_000);
    stream.heartbeat();
  }
  expect(streams.all).toHaveLength(2);
});

test('however often a connection dies silently, it is noticed as quickly as the first time', async () => {
  const { tail, clock, streams, watches } = start({ legacyEnabled: true });
  // The second dies before it has shown how often heartbeats come, so the third is given longer.
  for (const [index, heartbeats] of [3, 1, 3, 3].entries()) {
    const stream = await streams.until(any, index + 1);
    stream.connect();
    for (let heard = 0; heard < heartbeats; heard++) {
      stream.heartbeat();
      await clock.advance(15_000);
    }
    // With the wait before the next stream.
    await clock.advance(index === 2 ? 77_000 : 32_000);
    expect(streams.all).toHaveLength(index + 2);
  }
  // After a change of network, too, nobody knows how long the connection was dead.
  (await streams.until(any, 5)).connect();
  await clock.advance(1000);
  tail.noteNetworkReturn();
  await clock.advance(1000);
  (await streams.until(any, 6)).connect();
  await clock.advance(0);
  expect(watches.map(({ isAfterSilence }) => isAfterSilence)).toEqual([false, true, true, true, true, true]);
});

test('with the gate off, no stream is opened until a Bot of the backend joins', async () => {
  const { tail, clock, streams, activity, requiredAgents } = start({ bots: [] });
  await clock.advance(60_000);
  expect([streams.all, activity, tail.isActive()]).toEqual([[], [], false]);
  requiredAgents.add('bot');
  tail.noteRequiredAgentsChanged();
  await streams.until(any);
  expect([tail.isActive(), tail.isActive({ agentId: 'bot' })]).toEqual([false, true]);
});

test('a cursor that is too old leads to a new listing, and the pages read again', async () => {
  const scripted = start();
  const { clock, state, told } = scripted;
  const stream = await open(scripted);
  stream.connect();
  stream.rows([row(3, 13)]);
  state.rows = [row(2, 40), row(3, 41)];
  stream.send({ case: 'cursorTooOld', value: { agentId: 'bot', generation: 1 } });
  stream.rows([row(2, 40), row(4, 42)]);
  await clock.advance(0);
  expect(brief(scripted)).toEqual([
    'appended e3: version 13',
    'updated e3: version 41',
    'appended e4: version 42',
  ]);
  const stamps = told.all.map(({ ordered }) => ordered);
  expect(stamps.map(({ sequence }) => sequence)).toEqual([1, 1, 2]);
  expect(stamps[1]?.epoch).not.toBe(stamps[0]?.epoch);
});

test('what one page’s read finds before the stream does is passed on to the other pages, once', async () => {
  const scripted = start();
  const { clock, state, tail } = scripted;
  const stream = await open(scripted);
  stream.connect();
  stream.heartbeat();
  await clock.advance(0);
  state.rows.push(row(3, 13));
  const page = await tail.getAgentTranscriptTail(newest);
  expect(page).toMatchObject({
    entries: [{ id: 'e1' }, { id: 'e2' }, { id: 'e3' }],
    ordered: { sequence: 1 },
  });
  stream.rows([row(3, 13)]);
  await clock.advance(0);
  expect(brief(scripted)).toEqual(['appended e3: version 13']);
});

test('a chat’s newest rows are polled until a stream follows it, which then corrects them', async () => {
  const scripted = start();
  const { clock, state, tail, streams } = scripted;
  state.isLocked = true;
  state.rows = [row(1, 11)];
  await tail.openAgentTail(newest);
  state.rows.push(row(2, 12), row(3, 13), row(5, 15));
  await clock.advance(2_500);
  // The change between them is missing.
  expect(brief(scripted)).toEqual(['appended e2: version 12', 'appended e3: version 13']);

  const stream = await streams.until(any, 2);
  expect(stream.cursors).toMatchObject([{ afterUpdatedSeq: 11n }]);
  stream.connect();
  stream.rows([row(3, 14), row(5, 15)], { replay: true });
  // The second entry has gone, and nobody says so.
  state.rows.splice(1, 1);
  stream.heartbeat();
  await clock.advance(0);
  expect(brief(scripted).slice(2)).toEqual(['updated e3: version 14', 'appended e5: version 15', 'removed']);
});

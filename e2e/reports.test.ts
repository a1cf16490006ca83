import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { exposuresPath } from '../src/contracts/host/backendWire.ts';
import { REPORT_FILES } from '../src/main-core/reportFiles.ts';
import { findTexts } from './harness/findTexts.ts';
import { callHost } from './harness/hostCalls.ts';
import { journey } from './harness/journey.ts';

/** Part of everything that the user writes here. */
const WORD = 'Zanzibar';

const CRASHES = '/crash-reports/api/1/envelope/';
const ROADS = [
  'SubmitLogs',
  'TrackEvents',
  'ReportClientNumericMetrics',
  'ReportTambProcessMetrics',
  '/v1/traces',
  CRASHES,
  exposuresPath,
];

const app = journey({
  world: {},
  signedIn: true,
  env: { TAMB_DEV_RENDER_TRACES: '1' },
  expects: [new RegExp(WORD)],
});

interface Entry {
  message: string;
  metadata: Record<string, string>;
}

/** All the reports that the app has sent so far. */
async function toldSoFar() {
  const calls = await app.cloud.control.calls();
  return calls.filter(({ call }) => ROADS.includes(call));
}
async function entries(): Promise<Entry[]> {
  const calls = await app.cloud.control.calls({ call: 'SubmitLogs' });
  return calls.flatMap(({ body }) => (body as { logs: Entry[] }).logs);
}
/** The processes named in crash reports, in order. A report that is sent again has the same id, and counts once. */
async function deaths(): Promise<string[]> {
  const calls = await app.cloud.control.calls({ call: CRASHES });
  expect(calls.filter(({ headers }) => headers.authorization)).toEqual([]);
  const told = new Map<string, string>();
  for (const line of calls.flatMap(({ body }) => body as string[])) {
    const { event_id, level, tags } = JSON.parse(line) as {
      event_id: string;
      level?: string;
      tags?: { process: string };
    };
    if (level === 'fatal' && tags) told.set(event_id, tags.process);
  }
  return [...told.values()];
}

/** The runs that didn't end cleanly: how each one ended, and the authorization that came with its report. */
async function cutOffRuns() {
  const calls = await app.cloud.control.calls({ call: 'SubmitLogs' });
  return calls.flatMap(({ headers, body }) =>
    (body as { logs: Entry[] }).logs.flatMap(({ metadata }) =>
      metadata.skev_signal === 'previous_session' && metadata.result !== 'clean'
        ? [[metadata.result, headers.authorization]]
        : [],
    ),
  );
}

/** Makes the page fail. Once that is reported, the page also reports everything else that happens in it. */
async function failInPage() {
  const told = async () => {
    const calls = await app.cloud.control.calls({ call: CRASHES });
    return calls.filter(({ body }) => JSON.stringify(body).includes('TypeError')).length;
  };
  const before = await told();
  await app.page.evaluate((word) => {
    setTimeout(() => {
      throw new TypeError(`no ${word}`);
    });
  }, WORD);
  await expect.poll(told).toBe(before + 1);
}

test('the app’s reports contain nothing that the user wrote', async () => {
  const { page, chat } = app;
  await chat.botRow('Box Bot').press('F2');
  await page.getByRole('textbox', { name: 'Name' }).fill(WORD);
  await page.keyboard.press('Enter');
  await chat.botRow(WORD).click();
  await chat.send(`Tell me about ${WORD}`);
  await chat.said(WORD, WORD).waitFor();
  await chat.send(`thread ${WORD}`);
  await chat.botRow('Server Bot').click();
  await chat.send(`fail, ${WORD}`);
  await page.keyboard.press('Control+Backslash');
  const configJson = JSON.stringify({ url: `https://${WORD}.test`, headers: { key: WORD } });
  await callHost(page, 'addMcpServer', { name: WORD, configJson });
  await callHost(page, 'stageAttachmentPath', { filename: `${WORD}.txt`, sourcePath: `/home/${WORD}/a.txt` });
  await failInPage();
  // Traces are sent every few seconds. When the app quits, there is only a moment left for them.
  const isTraced = async () => {
    const told = JSON.stringify(await toldSoFar());
    return ['tamb.send.ack', 'skev.render_trace.interaction'].map((span) => told.includes(span));
  };
  await expect.poll(isTraced, { interval: 250 }).toEqual([true, true]);
  await app.quit();
  await app.process.exit;
  const files = findTexts(app.dataFolder, [WORD]).map(([, file]) => file);
  expect(files.filter((file) => /spill|crash|reliability|trace/.test(file))).toEqual([]);

  // Reports that weren't sent in time are sent now.
  await app.start();
  await expect
    .poll(async () => (await entries()).map(({ message }) => message))
    .toEqual(expect.arrayContaining(['tamb.desktop.quit', 'tamb.send', 'tamb.sidebar.action']));
  await expect
    .poll(async () => (await toldSoFar()).map(({ call }) => call))
    .toEqual(expect.arrayContaining(['SubmitLogs', 'TrackEvents', '/v1/traces']));
  const told = await toldSoFar();
  const bodies = JSON.stringify(told.map(({ body }) => body));
  // A body that was too long to be recorded would prove nothing.
  expect(bodies).not.toMatch(/"\(\d+ characters\)"/);
  expect(bodies).not.toContain(WORD);
  expect(bodies).toContain('TypeError');
  expect(bodies).toContain('skev.render_trace.interaction');
  expect(bodies).toContain('tamb.send.ack');
  // The sign-in report isn't kept for the next start, which sends its own.
  await expect
    .poll(async () => (await entries()).map(({ metadata }) => metadata.gate))
    .toContainEqual(expect.stringMatching(/^signed_/));
});

test('reports made without a network arrive once, after the next start', async () => {
  // If the list with the last open Bot loads late, the app opens another one.
  await app.chat.botRow('Server Bot').click();
  await failInPage();
  const { control } = app.cloud;
  const opened = async () => (await control.calls({ call: 'openAgentTail' })).length;
  const openedBefore = await opened();
  await control.setFault({ call: 'openAgentTail', does: { kind: 'answer', status: 400, body: {} } });
  await app.chat.botRow(WORD).click();
  await expect.poll(opened).toBeGreaterThan(openedBefore);
  await app.chat.botRow('Server Bot').click();
  await app.chat.said('Server Bot', `fail, ${WORD}`).waitFor();
  await control.clearFaults();
  await app.cloud.control.setReachable({ isReachable: false });
  await app.quit();
  await app.process.exit;
  // Counted only now: what was being sent as the network went is sent again, since it may not have arrived.
  const before = (await entries()).length;
  await app.cloud.control.setReachable({ isReachable: true });
  await app.start();
  await app.process.settled;
  await expect
    .poll(async () => (await entries()).slice(before).map(({ message }) => message))
    .toContain('tamb.desktop.quit');
  const loads = async () =>
    (await entries())
      .filter(({ message }) => message === 'tamb.agent_load')
      .map(({ metadata }) => metadata.outcome);
  // The load counts as superseded if the chat was left before the page heard of the failure.
  await expect.poll(loads).toContainEqual(expect.stringMatching(/^(failed|superseded)$/));
  const ids = (await entries())
    .slice(before)
    .map(({ metadata }) => metadata.entry_id ?? metadata.skev_row_id);
  expect(new Set(ids).size).toBe(ids.length);
});

test('a killed page, coordinator and host are each reported once', async () => {
  await app.process.settled;
  const before = (await deaths()).length;
  app.crash(/--type=renderer/);
  app.crash(/node-agent-coordinator/);
  await expect.poll(async () => (await deaths()).length).toBe(before + 2);
  // The next start knows of the page's end only what this run has written down.
  const folder = join(app.dataFolder, REPORT_FILES.reliability);
  const written = () => findTexts(folder, ['"windowCrashSeen":true']).map(([, file]) => file);
  // The file is written beside the marker first, and counts only once it has replaced it.
  await expect.poll(written).toEqual([expect.stringMatching(/\.running\.json$/)]);
  app.crash(/boot\.js/);
  await expect.poll(() => app.family()).toEqual([]);
  for (let starts = 0; starts < 2; starts++) {
    await app.start();
    await app.process.settled;
    await expect.poll(async () => (await deaths()).length).toBe(before + 3);
    await expect.poll(cutOffRuns).toEqual([['window_crash', undefined]]);
    await app.quit();
    await app.process.exit;
  }
  expect((await deaths()).slice(before).toSorted()).toEqual(['coordinator', 'host', 'page']);
});

test('a start that was killed before its window opened is reported by the next start', async () => {
  const folder = join(app.dataFolder, REPORT_FILES.reliability);
  const markers = () => readdirSync(folder).filter((file) => file.endsWith('.running.json'));
  expect(markers()).toEqual([]);
  const launched = app.installation.launch().catch(() => {});
  await expect.poll(markers, { interval: 5 }).toHaveLength(1);
  app.crash(/boot\.js/);
  await launched;
  await expect.poll(() => app.family()).toEqual([]);
  await app.start();
  await expect.poll(cutOffRuns).toContainEqual(['cut_off', undefined]);
});

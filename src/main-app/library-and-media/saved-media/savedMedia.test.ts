import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createCallMediaSaver } from './callMediaSaver.ts';
import { downloadFileName } from './downloadName.ts';

test.each([
  ['/a/report.pdf', 'Q3 report.PDF', 'Q3 report.PDF'],
  ['/a/file.bin', 'notes', 'notes'],
  ['/a/a.txt', 'b.sh', 'a.txt'],
  ['/a/a.txt', '../../.config/b.txt', 'b.txt'],
  ['/a/', '..', 'download'],
  ['/a/b.sh', 'invoice\u202efdp.sh', 'invoicefdp.sh'],
])('%s, suggested as %s, is offered as %s', (path, suggested, name) => {
  expect(downloadFileName(path, suggested)).toBe(name);
});

test('a call is saved in the format of its file name, and fetched from the backend alone', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'calls-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const fetch = vi.fn(async () => new Response('sound'));
  const { saveRecording, saveTranscript } = createCallMediaSaver({
    pickTarget: async (name) => (name.startsWith('no') ? null : join(folder, name.replace('.MD.txt', '.MD'))),
    backendUrl: 'https://api.example',
    readBackendHeaders: async () => ({}),
    fetch,
  });
  expect(await saveRecording({ recordingUrl: '//evil.example/1', suggestedName: 'call' })).toBe('failed');
  expect(await saveRecording({ recordingUrl: '/calls/1', suggestedName: 'no' })).toBe('cancelled');
  expect(fetch).not.toHaveBeenCalled();

  await saveRecording({ recordingUrl: '/calls/1', suggestedName: '1/2' });
  for (const suggestedName of ['call', 'call.MD'])
    await saveTranscript({ suggestedName, text: 'plain', markdown: '# rich' });
  const saved = ['1-2.wav', 'call.txt', 'call.MD'].map((name) => readFileSync(join(folder, name), 'utf8'));
  expect(saved).toEqual(['sound', 'plain', '# rich']);
});

test('a download leaves nothing in the user’s folder when the app quits in the middle', () => {
  const folder = mkdtempSync(join(tmpdir(), 'downloads-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const program = `
    import { readdirSync } from 'node:fs';
    import { replaceFile } from ${JSON.stringify(join(import.meta.dirname, 'replaceFile.ts'))};
    const [folder] = process.argv.slice(1);
    replaceFile(folder + '/film.mp4', (async function* () {
      for (;;) {
        yield Buffer.alloc(100_000);
        if (readdirSync(folder).length > 0) process.exit(7);
      }
    })());`;
  const { status } = spawnSync(process.execPath, ['--input-type=module', '-e', program, folder]);
  expect([status, readdirSync(folder)]).toEqual([7, []]);
});

import { once } from 'node:events';
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { isTambUpdateTrack } from '../../contracts/host/updateStatus.ts';
import { delayWith } from '../../foundation/clock.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CallHandler } from '../serving/desk.ts';
import { answerJson } from '../serving/loopback.ts';
import type { UpdateHabits } from './habits.ts';

const CHUNK_BYTES = 256 * 1024;

/** What `update` does, by its second word. */
const switches: Readonly<Record<string, [UpdateHabits, string]>> = {
  '': [
    { version: '99.0.0' },
    'Version 99.0.0 is now available, for apps that can replace themselves. Yours can if you started it as `src/local-cloud/README.md` says under “Updates”.',
  ],
  cut: [
    { version: '99.0.0', cuts: 1 },
    'Version 99.0.0 is now available. Its first download will break off.',
  ],
  slow: [
    { version: '99.0.0', downloadMs: 20_000 },
    'Version 99.0.0 is now available. Its download will take 20 seconds.',
  ],
  wrong: [
    { version: '99.0.0', digest: 'wrong' },
    'Version 99.0.0 is now available. Its download will fail the integrity check.',
  ],
  refused: [
    { version: '99.0.0', refusesApp: true },
    'This version of the app is now too old for the backend. The app will notice soon, or when you reload it with Ctrl+R. To go on, quit the app and start it again.',
  ],
  none: [{}, 'There is no update now.'],
};

/** The maker's feed of new versions, for apps whose feed is this cloud's `/updates`. */
export function updateArea({ clock, habits, backendUrl }: CloudParts): CloudArea {
  const fileOf = async ({ file, version }: UpdateHabits) =>
    file === undefined ? standIn(version ?? '') : readFile(file);

  const latest: CallHandler = async (request, response, note) => {
    const asked = Object.fromEntries(new URL(request.url ?? '/', backendUrl()).searchParams);
    note({ body: asked });
    const { track, platform, version: running, machine } = asked;
    if (!isTambUpdateTrack(track) || !platform || !running || !machine)
      return answerJson(response, 400, { error: 'The track, platform, version or machine is missing.' });
    const { updates = {} } = habits;
    const { version, digest, track: offeredTrack = 'stable' } = updates;
    const isForOthers = updates.file !== undefined && platform !== `${process.platform}-${process.arch}`;
    if (!version || track !== offeredTrack || isForOthers) return void response.writeHead(204).end();
    // Offered even if the app has this version or a newer one: the app decides what counts as an update.
    const url = `${backendUrl()}/updates/download?version=${version}`;
    if (platform.startsWith('darwin-')) return answerJson(response, 200, { name: version, url });
    const bytes = digest === 'wrong' ? Buffer.from('other') : await fileOf(updates);
    const sha256hash = digest === 'missing' ? null : createHash('sha256').update(bytes).digest('hex');
    answerJson(response, 200, { version, url, sha256hash });
  };

  /** Redirects downloads, since the files aren't where the feed says. */
  const lead: CallHandler = ({ url = '' }, response) =>
    void response.writeHead(302, { location: url.replace('/download', '/file') }).end();

  const download: CallHandler = async (request, response, note) => {
    note();
    const { updates = {} } = habits;
    const bytes = await fileOf(updates);
    const etag = `"${createHash('sha256').update(bytes).digest('hex').slice(0, 16)}"`;
    const [, from] = /^bytes=(\d+)-$/.exec(request.headers.range ?? '') ?? [];
    const start = from && request.headers['if-range'] === etag ? Number(from) : 0;
    if (start >= bytes.length) return void response.writeHead(416).end();
    response.writeHead(start ? 206 : 200, {
      etag,
      'content-length': bytes.length - start,
      ...(start && { 'content-range': `bytes ${start}-${bytes.length - 1}/${bytes.length}` }),
    });
    const isCut = (updates.cuts ?? 0) > 0;
    if (isCut) updates.cuts!--;
    const end = isCut ? start + Math.ceil((bytes.length - start) / 2) : bytes.length;
    for (let at = start; at < end; at += CHUNK_BYTES) {
      if (updates.downloadMs) await delayWith(clock, (updates.downloadMs * CHUNK_BYTES) / bytes.length);
      if (response.destroyed) return;
      if (!response.write(bytes.subarray(at, Math.min(at + CHUNK_BYTES, end)))) await once(response, 'drain');
    }
    if (isCut) response.destroy();
    else response.end();
  };

  const update: Script = async ({ rest, say }) => {
    const [changed, said] = switches[rest.trim()] ?? switches['']!;
    habits.updates = { ...changed };
    await say(said);
  };

  return {
    paths: { '/updates/latest': latest, '/updates/download': lead, '/updates/file': download },
    scripts: { Updates: { update } },
  };
}

/** A program that only says what it is, and long enough that its download can be watched. */
const standIn = (version: string): Buffer =>
  Buffer.from(
    `#!/bin/sh\necho "A stand-in for version ${version}."\nexit 0\n${'#'.repeat(4 * 1024 * 1024)}\n`,
  );

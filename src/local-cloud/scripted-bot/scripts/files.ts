import { clamp } from '../../../foundation/clamp.ts';
import { HOSTILE_PAGE } from '../../frames/hostilePage.ts';
import {
  makeGuide,
  makeLog,
  makeManual,
  makeMinutes,
  makeReadings,
  makeWorkbook,
} from '../sample-files/documents.ts';
import { FILM_SIZE, makeFilm } from '../sample-files/film.ts';
import { paintScenery } from '../sample-files/scenery.ts';
import { makeTune } from '../sample-files/tune.ts';
import type { Script, Turn } from '../turn.ts';

const WIDE = { width: 2400, height: 1600 };
const TALL = { width: 1200, height: 1600 };
type Made = Record<string, string | Buffer>;

const TIDES = 'day,low tide,high tide\nFriday,11:52,18:05\nSaturday,12:40,18:51\nSunday,13:26,19:37\n';

const TIDE_PAGE = `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>Tides for the weekend</title>
<style>
body { max-width: 44rem; margin: 3rem auto; padding: 0 1.5rem; font: 1rem/1.6 Georgia, serif; color: #1d3440 }
h1 { font-weight: 400 }
svg { width: 100% }
button { padding: .4rem 1rem; border: 1px solid #2a7f9e; border-radius: 2rem; background: none; color: inherit; font: inherit }
button[aria-pressed=true] { background: #2a7f9e; color: white }
</style>
</head>
<body>
<h1>Tides for the weekend</h1>
<p id="days"></p>
<svg viewBox="0 0 600 160"><path fill="#bfe0ea"/></svg>
<p id="words" role="status"></p>
<script>
const tides = { Friday: ['11:52', '18:05'], Saturday: ['12:40', '18:51'], Sunday: ['13:26', '19:37'] };
const minutes = (time) => time.split(':').reduce((hours, rest) => hours * 60 + +rest);
function show(day) {
  const [low, high] = tides[day];
  for (const button of days.children) button.ariaPressed = String(button.textContent === day);
  words.textContent = day + ': low water at ' + low + ', high water at ' + high + '.';
  const heights = Array.from({ length: 121 }, (_, x) =>
    x * 5 + ' ' + (80 + 60 * Math.cos((x * 12 - minutes(low)) / 745 * 2 * Math.PI)));
  document.querySelector('path').setAttribute('d', 'M0 160L' + heights.join('L') + 'L600 160');
}
for (const day in tides)
  days.append(Object.assign(document.createElement('button'), { textContent: day, onclick: () => show(day) }), ' ');
show('Friday');
</script>
</body>
</html>
`;

const CODE = `// One folder a day

import { mkdir, readdir, rename } from "node:fs/promises";
import { takenAt } from "./exif.mjs";

for (const name of await readdir(".")) {
  if (!isPhoto(name)) continue;
  const day = (await takenAt(name)).slice(0, 10);
  await mkdir(day, { recursive: true });
  await rename(name, \`\${day}/\${name}\`);
}

function isPhoto(name) {
  return /\\.(jpe?g|heic)$/i.test(name);
}
`;

function send(turn: Turn, attachment: Record<string, unknown>): void {
  const { speaker, prompt } = turn;
  turn.transcript.append({
    kind: 'send-message',
    batchId: prompt.clientNonce,
    ...(speaker.id !== prompt.agentId && { author: speaker }),
    message: { type: 'attachment', ...attachment },
  });
}

const kept = (turn: Turn, name: string, bytes: Uint8Array) => ({
  url: turn.putFile({ name, bytes }),
  file_name: name,
  byteSize: bytes.length,
});

const MIB = 1024 * 1024;

const samples: Record<string, () => Made | Promise<Made>> = {
  pdf: () => ({ 'Boiler manual.pdf': makeManual(300) }),
  sheet: () => ({ 'Paper quotes.xlsx': makeWorkbook(100_000) }),
  json: () => ({ 'tides.json': makeReadings(20 * MIB) }),
  docx: async () => ({ 'Minutes, 4 December.docx': await makeMinutes() }),
  markdown: () => ({ 'harbour.md': makeGuide(400) }),
  text: () => ({ 'press.log': makeLog(80_000), 'sort-by-day.mjs': CODE }),
  page: () => ({ 'Tides.html': TIDE_PAGE }),
  'page hostile': () => ({ 'Free tickets.html': HOSTILE_PAGE }),
  'page stuck': () => ({ 'Endless.html': '<h1>Endless</h1><script>for (;;);</script>' }),
  huge: () => ({ 'Town archive 1890–1960.pdf': Buffer.alloc(40 * MIB, '%PDF-1.4 ') }),
  broken: () => ({
    'damaged.pdf': '%PDF-1.4 and nothing else',
    'Letter from 1998.doc': Buffer.from('d0cf11e0a1b11ae1', 'hex'),
    'damaged.docx': makeWorkbook(9).subarray(0, 900),
    'damaged.xlsx': makeWorkbook(9).subarray(0, 900),
    'damaged.json': '{"harbour": ',
    'not-a-text.txt': Buffer.alloc(99),
  }),
};

export const files: Record<string, Script> = {
  /** "picture broken" sends one that is gone, one that is damaged and one on the web. */
  async picture(turn) {
    if (turn.rest === 'broken') {
      await turn.say('None of these can be shown.');
      send(turn, { url: `/agents/${turn.prompt.agentId}/attachments/gone.jpg`, ...WIDE });
      send(turn, kept(turn, 'damaged.png', Buffer.from('not a picture')));
      send(turn, { url: 'https://example.com/elsewhere.jpg' });
      return;
    }
    const bytes = await paintScenery({ ...WIDE, daytime: 0.6 });
    await turn.say('The bay, seen from the cliff path.');
    send(turn, { ...kept(turn, 'bay.jpg', bytes), ...WIDE, alt: 'The bay in the afternoon' });
  },
  /** "pictures 7" sends seven. */
  async pictures(turn) {
    const count = clamp(Math.floor(Number(turn.rest)) || 5, 2, 12);
    await turn.say('From dawn to dusk.');
    for (let index = 0; index < count; index++) {
      const size = index % 3 === 1 ? TALL : WIDE;
      const bytes = await paintScenery({ ...size, daytime: (index + 0.3) / (count - 0.4) });
      send(turn, { ...kept(turn, `bay-${index + 1}.jpg`, bytes), ...size });
    }
  },
  async video(turn) {
    const bytes = await makeFilm();
    await turn.say('A whole day in five seconds.');
    send(turn, { ...kept(turn, 'day.webm', bytes), ...FILM_SIZE });
  },
  async audio(turn) {
    await turn.say('How about this for the doorbell?');
    send(turn, kept(turn, 'doorbell.wav', makeTune()));
  },
  /** "file pdf" and so on send a large file of that kind; "file broken" sends damaged ones. */
  async file(turn) {
    const make = samples[turn.rest];
    await turn.say(make ? 'Here it is.' : 'The tides for the weekend.');
    const made = await (make ?? (() => ({ 'tides.csv': TIDES })))();
    for (const [name, content] of Object.entries(made)) send(turn, kept(turn, name, Buffer.from(content)));
  },
};

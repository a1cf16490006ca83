import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { build } from 'vite';
import { afterEach, expect, test } from 'vitest';
import { root } from './root.ts';
import { messages } from './messages.ts';

const folder = mkdtempSync(join(tmpdir(), 'messages-'));
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const define = `import { defineMessages } from '${join(root, 'src/foundation/messages/defineMessages.ts')}';\n`;

async function bundle(files: Record<string, string>): Promise<string> {
  for (const [path, code] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), code);
  }
  const result = await build({
    root: folder,
    configFile: false,
    logLevel: 'silent',
    plugins: [messages({ source: folder, translations: join(folder, 'translations') })],
    build: { write: false, minify: false, lib: { entry: 'main.ts', formats: ['es'] } },
  });
  const [output] = [result].flat();
  return output && 'output' in output ? output.output[0].code : '';
}

test('texts are replaced by ids, and pages load each text with the file that defines it', async () => {
  const code = await bundle({
    'renderer/chat/messages.ts': `${define}export const text = defineMessages({
      back: 'Back',
      backOfCard: { text: 'Back', context: 'card' },
      days: '{n, plural, one {# day} ' + 'other {# days}}',
    });`,
    'renderer/shell/messages.ts': `${define}export const text = defineMessages({ open: 'Open' });`,
    'main-core/messages.ts': `${define}export const text = defineMessages({ quit: 'Quit' });`,
    'main.ts': `import host from 'messages:host';
      import { pageTexts } from '${join(root, 'src/foundation/messages/pageTexts.ts')}';
      import { text } from './renderer/chat/messages.ts';
      import { text as hostText } from './main-core/messages.ts';
      export { host, hostText, pageTexts, text };`,
  });
  const { host, hostText, pageTexts, text } = (await import(
    `data:text/javascript,${encodeURIComponent(code)}`
  )) as {
    host: Record<string, unknown>;
    hostText: Record<string, string>;
    pageTexts: { messages: Record<string, unknown> };
    text: Record<string, string>;
  };
  expect(Object.keys(text)).toEqual(['back', 'backOfCard', 'days']);
  expect(text.back).not.toBe(text.backOfCard);
  expect(Object.values(text).map((id) => pageTexts.messages[id])).toEqual([
    ['Back'],
    ['Back'],
    [['n', 'plural', { one: ['#', ' day'], other: ['#', ' days'] }]],
  ]);
  expect(Object.keys(pageTexts.messages)).toHaveLength(3);
  expect(host).toEqual({ [hostText.quit!]: ['Quit'] });
});

test('a text that is computed at run time is refused, and its file is named', async () => {
  const code = `${define}export const text = defineMessages({ now: String(Date.now) + later });`;
  await expect(bundle({ 'main.ts': `import './messages.ts';`, 'messages.ts': code })).rejects.toThrow(
    /messages\.ts: a message must be a constant/,
  );
});

test('an Arabic text reads from right to left, even if it begins with a Latin name', async () => {
  const texts = {
    'Team Bots': 'Bots الفريق',
    'Open {name}': 'فتح {name}',
    'Rename {name}': '{name} باسم آخر',
    Slack: 'Slack',
  };
  const code = await bundle({
    'translations/ar/shell.json': JSON.stringify(texts),
    'renderer/shell/messages.ts': `${define}export const text = defineMessages({
      bots: 'Team Bots', open: 'Open {name}', rename: 'Rename {name}', slack: 'Slack',
    });`,
    'main.ts': `import arabic from 'translations:pages/ar';
      import { text } from './renderer/shell/messages.ts';
      export { arabic, text };`,
  });
  const { arabic, text } = (await import(`data:text/javascript,${encodeURIComponent(code)}`)) as {
    arabic: Record<string, unknown>;
    text: Record<string, string>;
  };
  expect(Object.values(text).map((id) => arabic[id])).toEqual([
    ['\u200fBots الفريق'],
    ['فتح ', ['name']],
    ['\u200f', ['name'], ' باسم آخر'],
    ['Slack'],
  ]);
});

test('pages aren’t offered a language that has only some of their texts', async () => {
  const code = await bundle({
    'translations/fr/host.json': JSON.stringify({ Quit: 'Quitter', Code: 'Code' }),
    'translations/de/all.json': JSON.stringify({ Quit: 'Beenden', Code: 'Code', Reply: 'Antworten' }),
    'main-core/messages.ts': `${define}export const text = defineMessages({ quit: 'Quit' });`,
    'foundation/messages.ts': `${define}export const text = defineMessages({ code: 'Code' });`,
    'renderer/chat/messages.ts': `${define}export const text = defineMessages({ reply: 'Reply' });`,
    'main.ts': `import host from 'translations:host';
      import pages from 'translations:pages';
      export const tags = [host, pages].map((loaders) => Object.keys(loaders));`,
  });
  const { tags } = (await import(`data:text/javascript,${encodeURIComponent(code)}`)) as { tags: string[][] };
  expect(tags).toEqual([['de', 'fr'], ['de']]);
});

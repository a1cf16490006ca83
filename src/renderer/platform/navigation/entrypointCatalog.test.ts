import { expect, test } from 'vitest';
import { declareEntrypoint } from './declareEntrypoint.ts';
import { declareTranscriptCard } from './declareTranscriptCard.ts';
import {
  buildEntrypointCatalog,
  EntrypointCatalogError,
  resolveEntrypointChain,
} from './entrypointCatalog.ts';
import { filesOf } from './testing/navigationOf.ts';

const view = async () => ({ default: () => null });
const one = () => declareEntrypoint();
const card = declareTranscriptCard({ placeholderHeight: 40 });

test('views get their identity from their folders', () => {
  const usage = one();
  const catalog = buildEntrypointCatalog(
    filesOf(
      {
        'settings/views/overlay': one(),
        'settings/views/overlay/usage': usage,
        'bots/views/overlay/bot-template': one(),
        'bots/views/workspace': declareEntrypoint({ id: 'all-bots', tileset: { reopen: { max: 2 } } }),
      },
      {
        'chat/cards/send-message/table/card': { default: card },
        'chat/cards/send-message/table/view': view,
        'chat/cards/notice/plain/card': { default: declareTranscriptCard({ placeholderHeight: 9 }) },
        'chat/cards/notice/plain/view': view,
      },
    ),
  );
  expect(catalog.entrypoints.map(({ id, label, path, budgetId }) => [id, label, path, budgetId])).toEqual([
    ['all-bots', 'Bots', ['all-bots'], 'workspace:bots'],
    ['bots/bot-template', 'Bot template', ['bots/bot-template'], 'overlay:bots/bot-template'],
    ['settings', 'Settings', ['settings'], 'overlay:settings'],
    ['settings/usage', 'Usage', ['settings', 'settings/usage'], 'overlay:settings/usage'],
  ]);
  expect(resolveEntrypointChain(catalog, usage.link()).map(({ id }) => id)).toEqual([
    'settings',
    'settings/usage',
  ]);
  expect(catalog.entrypointsById['all-bots']?.tilesetRoute?.reopen).toEqual({ max: 2, existing: 'skip' });
  expect(catalog.transcriptCards.map(({ protocolKey, frame }) => [protocolKey, frame])).toEqual([
    ['notice:plain', 'timeline'],
    ['send-message:table', 'message'],
  ]);
});

const used = one();
buildEntrypointCatalog(filesOf({ 'used/views/overlay': used }));
const twice = one();
const index = () => declareEntrypoint({ index: true });
const route = () => declareEntrypoint({ tileset: 'route' });

test.each<[string, Parameters<typeof filesOf>, string[]]>([
  [
    'declarations that are none',
    [
      {},
      { 'a/views/overlay/entrypoint': {}, 'b/views/overlay/entrypoint': { default: { kind: 'entrypoint' } } },
    ],
    [
      'a/views/overlay/entrypoint.ts must default-export declareEntrypoint(...)',
      'b/views/overlay/entrypoint.ts default export must be created with declareEntrypoint(...)',
    ],
  ],
  [
    'folders with wrong names, all at once',
    [{ 'My_Bots/views/overlay': one(), 'a/views/overlay/B': one(), 'a/views/sidebar': one() }],
    [
      'a/views/sidebar/entrypoint.ts lies under "sidebar"',
      'My_Bots/views/overlay/entrypoint.ts feature folder "My_Bots" is not a valid feature slug',
      'a/views/overlay/B/entrypoint.ts nested entrypoint segment "B" is not a valid slug',
    ],
  ],
  [
    'missing neighbours',
    [{ 'a/views/overlay/b/c': one() }, { 'a/views/overlay/entrypoint': { default: one() } }],
    [
      'a/views/overlay/entrypoint.ts is missing lazy sibling "a/views/overlay/view"; add view',
      'a/views/overlay/b/c/entrypoint.ts is nested beneath a missing parent entrypoint "a/views/overlay/b/entrypoint.ts"',
    ],
  ],
  [
    'two that claim the same',
    [
      {
        'a/views/overlay': index(),
        'a/views/workspace': index(),
        'b/views/workspace': index(),
        'c/views/workspace': route(),
        'd/views/workspace': route(),
        'd/views/overlay': declareEntrypoint({ id: 'other', tileset: 'route' }),
      },
    ],
    [
      'Duplicate entrypoint id "a" is declared by a/views/overlay/entrypoint.ts and a/views/workspace/entrypoint.ts',
      'Duplicate index entrypoint for the workspace surface is declared by a/views/workspace/entrypoint.ts and b/views/workspace/entrypoint.ts',
      'c/views/workspace/entrypoint.ts declares a tileset route beside d/views/workspace/entrypoint.ts on the workspace surface at the top level; each mount point holds at most one tileset route',
    ],
  ],
  [
    'declarations with two places',
    [{ 'a/views/overlay': twice, 'b/views/overlay': twice, 'c/views/overlay': used }],
    [
      'The same declareEntrypoint declaration is exported by a/views/overlay/entrypoint.ts and b/views/overlay/entrypoint.ts',
      'c/views/overlay/entrypoint.ts resolves a declaration already bound to entrypoint id "used" as "c"',
    ],
  ],
  [
    'cards that nothing would show',
    [
      {},
      Object.fromEntries(
        [
          'a/cards/notice/odd',
          'b/cards/notice/plain',
          'c/cards/notice/plain',
          'd/cards/nothing/plain',
        ].flatMap((folder) => [
          [`${folder}/card`, { default: declareTranscriptCard({ placeholderHeight: 1 }) }],
          [`${folder}/view`, view],
        ]),
      ),
    ],
    [
      'a/cards/notice/odd/card.ts claims "notice:odd", which is not a transcript notice type; nothing would ever dispatch to this card. Known types: loud, plain',
      'Duplicate transcript-card protocol key "notice:plain" is declared by b/cards/notice/plain/card.ts and c/cards/notice/plain/card.ts',
      'd/cards/nothing/plain/card.ts claims entry kind "nothing", which the transcript schema does not define; known kinds are notice',
    ],
  ],
])('a start reports every problem: %s', (_, given, problems) => {
  const transcriptCardSchema = new Map([['notice', new Set(['plain', 'loud'])]]);
  const build = () => buildEntrypointCatalog(filesOf(...given), { transcriptCardSchema });
  expect(build).toThrow(EntrypointCatalogError);
  expect(build).toThrow(
    expect.objectContaining({ problems: problems.map((problem) => expect.stringContaining(problem)) }),
  );
});

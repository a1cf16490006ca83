import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { parseDeepLinkUrl } from '../../../foundation/deeplink/appLinks.ts';
import { canvasLinkOf } from '../../../foundation/model/links/canvasLinks.ts';
import { documentLinkOf } from '../../../foundation/model/links/documentLinks.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createLinkMetadataStore } from '../../client/lookups/linkMetadata.ts';
import { documentOfPrompt } from '../../client/rich-text/promptDocument.ts';
import { type ShellActions, ShellActionsContext } from '../../client/shellActions.ts';
import { mountProse } from '../markdown/testing/mountProse.tsx';
import { appLinkOpenAction } from './app-links/appLinkOpenAction.ts';
import { DestinationLinkChip } from './app-links/DestinationLinkChip.tsx';
import { DestinationHintOverlay } from './destinationHint.tsx';
import { entryLinkItemsOf } from './entryLinkItems.ts';
import { LinkCard } from './LinkCard.tsx';
import { linkItemsOf } from './linkItems.ts';
import type { LinkPreviews } from './linkPreviewFacts.ts';
import { watchLinkPreviewSettle } from './reportPreviewWait.ts';

const priced = '- [Flask](https://a.test/1) – £1,024.50\n- [Pack](https://a.test/2): JPY 900';

test.each([
  ['Here:\n\nhttps://a.test/b', { leadIn: 'Here:', layout: 'card', items: [{ url: 'https://a.test/b' }] }],
  [
    priced,
    {
      leadIn: '',
      layout: 'carousel',
      items: [
        { url: 'https://a.test/1', title: 'Flask', currentPrice: { amount: 1024.5, currency: 'GBP' } },
        { url: 'https://a.test/2', title: 'Pack', currentPrice: { amount: 900, currency: 'JPY' } },
      ],
    },
  ],
  [`${priced}\n- and a map`, null],
  [`${priced} each`, null],
  ['See https://a.test/b', null],
  ['```\n\nhttps://a.test/b', null],
  [
    '```\na\n```\n```b```\n\nhttps://a.test/b',
    { leadIn: '```\na\n```\n```b```', layout: 'card', items: [{ url: 'https://a.test/b' }] },
  ],
  ['Code:\n\n    https://a.test/b', null],
  ['https://bank.test@evil.test/', null],
  ['https://github.com/garden/shed/pull/7', null],
  [documentLinkOf({ storeId: `store-${'a'.repeat(24)}`, documentId: 'plan' }), null],
  [canvasLinkOf(`store-${'a'.repeat(24)}`, 'garden'), null],
])('finds the link items of %j', (markdown, items) => expect(linkItemsOf(markdown)).toEqual(items));

test('a link to one of the app’s own pages doesn’t become a card in the user’s message either', () => {
  const itemsOf = (content: string) => {
    const richText = JSON.stringify(documentOfPrompt(content));
    return entryLinkItemsOf({ kind: 'message', id: 'own', role: 'user', content, richText })?.items;
  };
  expect(itemsOf('https://a.test/b')).toEqual([{ url: 'https://a.test/b' }]);
  expect(itemsOf(canvasLinkOf(`store-${'a'.repeat(24)}`, 'garden'))).toBeUndefined();
});

test('a card names the host that it opens, and the hint belongs to the link entered last', async () => {
  const { container, opened, render } = await mountProse(
    <>
      <LinkCard url="https://evil.test/a" title="https://bank.test" />
      <LinkCard url="https://b.test/" title="B" />
      <DestinationHintOverlay />
    </>,
  );
  const [first, second] = container.querySelectorAll('a');
  const hint = () => document.querySelector('.tamb-link-hover-preview[data-visible]')?.textContent;
  expect(first?.textContent).toBe('evil.test/aevil.test');
  await act(async () => first?.click());
  expect(opened).toEqual(['https://evil.test/a']);

  await act(async () => first?.focus());
  await act(async () => second?.dispatchEvent(new Event('pointerover', { bubbles: true })));
  await act(async () => first?.blur());
  expect(hint()).toBe('https://b.test/');
  await render(<DestinationHintOverlay />);
  expect(hint()).toBeUndefined();
});

test('a wait for a preview is reported once, however it ends', async () => {
  const clock = createManualClock();
  const answer = Promise.withResolvers<null>();
  const linkMetadata = createLinkMetadataStore({ clock, desktop: { getLinkMetadata: () => answer.promise } });
  const reportClientFailure = vi.fn();
  const reports = { reportClientFailure } as unknown as LinkPreviews['reports'];
  const watch = () => watchLinkPreviewSettle({ linkMetadata, clock, reports }, 'https://a.test/', 'hover');

  watch()();
  const close = watch();
  linkMetadata.load('https://a.test/');
  await clock.advance(40);
  answer.resolve(null);
  await clock.advance(0);
  close();
  watch()();
  expect(reportClientFailure.mock.calls.flat()).toMatchObject([
    { heldAtOpen: 'nothing', outcome: 'closed_before_settle' },
    { heldAtOpen: 'nothing', outcome: 'empty', waitMs: 40 },
    { heldAtOpen: 'ready', outcome: 'empty', waitMs: 0 },
  ]);
});

test.each([
  ['agent?id=bot-1', 'Juniper', 'openDeepLink'],
  ['agent?id=bot-9', 'Label', null],
  ['sidebar?agent=bot-2&tab=overview', 'Juniper Berry', 'openPane'],
  ['sidebar?agent=bot-2&tab=media', 'Media', 'openPane'],
  ['task?agent=bot-1&id=t1', 'Label', 'openThread'],
  ['task?agent=bot-9&id=t1', 'Label', null],
  ['referral', 'Invite friends', 'openDeepLink'],
  ['settings?id=theme', 'Theme', 'openDeepLink'],
  ['settings?id=usage', 'Usage', 'openDeepLink'],
  ['onepassword-approval-callback?accessRequestId=1&status=authorized', 'Label', null],
])('the app link %s reads %s, and opens by %s', async (path, label, action) => {
  const result = parseDeepLinkUrl(`orvobot://app/v1/${path}`);
  if (!result.ok) throw new Error('The link does not parse.');
  const shell = { openDeepLink: vi.fn(), openPane: vi.fn(), openThread: vi.fn(), seedPrompt: vi.fn() };
  const { container } = await mountProse(
    <ShellActionsContext value={shell}>
      <DestinationLinkChip link={result.parsed.link} botLabel="Label" />
    </ShellActionsContext>,
  );
  await act(async () => container.querySelector('button')?.click());
  expect(container.textContent).toBe(label);
  expect(Object.entries(shell).find(([, open]) => open.mock.calls.length > 0)?.[0] ?? null).toBe(action);
});

test.each([
  ['text=Tea', 'bot-1'],
  ['text=Tea&id=bot-2', 'bot-2'],
])('the proposed prompt %s, pressed in the chat of bot-1, is for %s', (query, id) => {
  const result = parseDeepLinkUrl(`orvobot://app/v1/prompt?${query}`);
  if (!result.ok) throw new Error('The link does not parse.');
  const openDeepLink = vi.fn();
  appLinkOpenAction(result.parsed.link, { openDeepLink } as unknown as ShellActions, 'bot-1')?.();
  expect(openDeepLink).toHaveBeenCalledWith(expect.objectContaining({ text: 'Tea', id }));
});

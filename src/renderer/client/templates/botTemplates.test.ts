import { expect, test, vi } from 'vitest';
import { type BotTemplate, visibilityOnceActive } from '../../../foundation/model/bots/botTemplate.ts';
import {
  mergeBotTemplateCopies,
  mergeOpenedAndFetchedTemplate,
  resolveTemplateVisibility,
} from '../../../foundation/model/bots/mergeBotTemplates.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { registryOver } from '../testing/storedTexts.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { hostRefusal, transportFailure } from '../transport/failures.ts';
import type { CoordinatorSource } from '../transport/source.ts';
import { createBotTemplatesStore } from './botTemplates.ts';
import { readyValue, shareOf, templateOfAgent } from './templateState.ts';

const shareId = 'a'.repeat(21);
const template = (facts: Partial<BotTemplate> = {}): BotTemplate => ({
  ...{
    shareId,
    name: 'Pip',
    avatarShape: 'dome',
    avatarColor: 'green',
    description: 'Grows',
    shareUrl: 'link',
  },
  ...{
    sourceAgentId: 'pip',
    published: true,
    version: 2,
    activeVersion: 2,
    visibility: 'public',
    updatedAtMs: 20,
  },
  ...facts,
});

test.each<[Partial<BotTemplate>, string]>([
  [{ version: 1, updatedAtMs: 30 }, 'public'],
  [{ version: 3, updatedAtMs: 10 }, 'public'],
  [{}, 'public'],
  [{ updatedAtMs: 30 }, 'team'],
  [{ shareId: 'other', updatedAtMs: 10 }, 'team'],
])('a copy %o that says “team” leaves the visibility at %s', (facts, expected) => {
  const incoming = template({ visibility: 'team', ...facts });
  expect(resolveTemplateVisibility({ current: template(), incoming })).toBe(expected);
});

test('merged copies keep the newer content, and stay the same object when nothing changes', () => {
  const current = template({ memory: [] });
  expect(mergeBotTemplateCopies(current, template())).toBe(current);
  const older = template({ version: 1, name: 'Old', activeVersion: 1 });
  expect(mergeBotTemplateCopies(current, older)).toMatchObject({ name: 'Pip', version: 2, activeVersion: 1 });
  const fetched = template({ version: 3, updatedAtMs: 30 });
  expect(mergeOpenedAndFetchedTemplate({ opened: current, fetched })).toMatchObject({
    version: 2,
    updatedAtMs: 30,
  });
});

async function openStore(stored = new Map<string, string>()) {
  const source = {
    getBotTemplateForSourceAgent: vi.fn<CoordinatorSource['getBotTemplateForSourceAgent']>(async () =>
      template(),
    ),
    getBotTemplateVersion: vi.fn<CoordinatorSource['getBotTemplateVersion']>(async ({ version }) =>
      template({ version }),
    ),
    getBotTemplateExportPolicy: vi.fn(async () => ({ reach: 'team', hasTeam: true }) as const),
    publishBotTemplate: vi.fn<CoordinatorSource['publishBotTemplate']>(),
    setBotTemplateVisibility: vi.fn<CoordinatorSource['setBotTemplateVisibility']>(),
    deleteBotTemplate: vi.fn(async () => null),
    listBotTemplates: vi.fn(async (): Promise<BotTemplate[]> => []),
  };
  const registry = registryOver(stored);
  const scope = new AbortController();
  const session = {
    isDisposed: false,
    accountSlot: createCell<string | null>('ada'),
    accountScope: () => scope.signal,
  };
  const made = createBotTemplatesStore({ source, registry, session });
  await made.lifecycle.restore?.('ada');
  const { state } = made.store;
  return {
    ...made,
    source,
    stored,
    ofPip: () => templateOfAgent(state.get(), 'pip'),
    share: () => shareOf(state.get(), shareId),
    changeAccount() {
      scope.abort();
      made.lifecycle.reset();
    },
  };
}

test('a Bot’s published template stays despite drafts, stale copies and failures, until it is gone', async () => {
  const { store, source, ofPip } = await openStore();
  await Promise.all([store.loadTemplateForSourceAgent('pip'), store.loadTemplateForSourceAgent('pip')]);
  expect(source.getBotTemplateForSourceAgent).toHaveBeenCalledOnce();
  const before = store.state.get();
  source.getBotTemplateForSourceAgent
    .mockResolvedValueOnce(template({ published: false, updatedAtMs: 30 }))
    .mockResolvedValueOnce(template({ activeVersion: 1, updatedAtMs: 10 }))
    .mockRejectedValueOnce(transportFailure('read', 'offline'));
  for (const _ of [1, 2, 3, 4]) await store.loadTemplateForSourceAgent('pip');
  expect(store.state.get()).toBe(before);
  source.getBotTemplateForSourceAgent.mockResolvedValueOnce(null);
  await store.loadTemplateForSourceAgent('pip');
  expect(ofPip()).toBeUndefined();
});

test('publishing updates every loaded version, and a late answer undoes nothing', async () => {
  const { store, source, share, ofPip } = await openStore();
  await Promise.all([store.verifyTemplatePresence(shareId, 2), store.prefetchVersion(shareId, 3)]);
  source.publishBotTemplate.mockResolvedValue(template({ version: 3, activeVersion: 3, updatedAtMs: 40 }));
  source.setBotTemplateVisibility.mockResolvedValue(template({ visibility: 'team', updatedAtMs: 30 }));
  await store.publish(shareId, 3);
  await store.setVisibility(shareId, 'team');
  const facts = { activeVersion: 3, visibility: 'public' };
  expect([...share().versions.values()]).toMatchObject([
    { value: { ...facts, version: 2, active: false } },
    { value: { ...facts, version: 3, active: true } },
  ]);
  expect(ofPip()).toMatchObject(facts);
});

test('a draft version shows who will be able to open it, even after the template’s access changes', async () => {
  const { store, source, share } = await openStore();
  source.getBotTemplateVersion.mockResolvedValue(template({ version: 3, draftVisibility: 'team' }));
  await Promise.all([store.prefetchVersion(shareId, 3), store.loadTemplateForSourceAgent('pip')]);
  const draft = () => readyValue(share().versions.get(3))!;
  const isPublicOnlyNow = () =>
    expect([draft().visibility, visibilityOnceActive(draft())]).toEqual(['public', 'team']);
  isPublicOnlyNow();
  source.setBotTemplateVisibility.mockRejectedValue(transportFailure('write', 'offline'));
  source.listBotTemplates.mockResolvedValue([template()]);
  await expect(store.setVisibility(shareId, 'public')).rejects.toThrow('offline');
  isPublicOnlyNow();

  const { version: _, ...whole } = template({ updatedAtMs: 30 });
  source.setBotTemplateVisibility.mockResolvedValue(whole);
  await store.setVisibility(shareId, 'public');
  expect(visibilityOnceActive(draft())).toBe('public');
});

test('a template shows who can open it even if the answer to a change was lost', async () => {
  const { store, source, ofPip } = await openStore();
  await store.loadTemplateForSourceAgent('pip');
  source.setBotTemplateVisibility.mockRejectedValue(transportFailure('write', 'offline'));
  source.listBotTemplates.mockResolvedValue([template({ visibility: 'team', updatedAtMs: 30 })]);
  await store.setVisibility(shareId, 'team');
  expect(ofPip()?.visibility).toBe('team');
  await expect(store.setVisibility(shareId, 'public')).rejects.toThrow('offline');

  // By now, another computer has opened it to everybody.
  source.listBotTemplates.mockResolvedValue([template({ visibility: 'public', updatedAtMs: 40 })]);
  await store.rereadShare(shareId);
  expect(ofPip()?.visibility).toBe('public');
});

test('of two quick choices of who can open a template, the second holds', async () => {
  const { store, source, ofPip } = await openStore();
  await store.loadTemplateForSourceAgent('pip');
  let stored: BotTemplate['visibility'];
  let updatedAtMs = 30;
  source.setBotTemplateVisibility.mockImplementation(async ({ visibility }) => {
    // The first one takes longer.
    if (visibility === 'public') await new Promise((resolve) => setTimeout(resolve, 5));
    stored = visibility;
    return template({ visibility, updatedAtMs: updatedAtMs++ });
  });
  await Promise.all([store.setVisibility(shareId, 'public'), store.setVisibility(shareId, 'team')]);
  expect([stored, ofPip()?.visibility]).toEqual(['team', 'team']);
});

test('a deleted template stays deleted despite late reads, restarts and a removed Bot, unless found again', async () => {
  const first = await openStore();
  await first.store.loadTemplateForSourceAgent('pip');
  first.source.deleteBotTemplate.mockRejectedValueOnce(transportFailure('delete', 'offline'));
  await expect(first.store.remove(template())).rejects.toThrow('offline');
  expect(first.ofPip()).toBeDefined();

  const late = Promise.withResolvers<BotTemplate>();
  first.source.getBotTemplateVersion.mockReturnValueOnce(late.promise);
  const checked = first.store.verifyTemplatePresence(shareId, 2);
  await first.store.remove(template());
  late.resolve(template());
  await Promise.all([checked, first.store.loadTemplateForSourceAgent('pip')]);
  expect(first.source.deleteBotTemplate).toHaveBeenLastCalledWith({ shareId });
  expect(first.ofPip()).toBeUndefined();
  first.evictForSourceAgents(['pip']);
  expect(first.share().deleted).toBe('user-deleted');

  await vi.waitUntil(() => first.stored.size > 0);
  const second = await openStore(first.stored);
  expect(second.share().deleted).toBe('user-deleted');
  await second.store.verifyTemplatePresence(shareId, 2);
  expect(second.share().deleted).toBeNull();
  await vi.waitUntil(() => ![...first.stored.values()].join().includes(shareId));
});

test('only “not found” marks a template as gone; after another failure it is checked again', async () => {
  const { store, source, share, lifecycle } = await openStore();
  source.getBotTemplateVersion
    .mockRejectedValueOnce(transportFailure('read', 'offline'))
    .mockRejectedValueOnce(hostRefusal(failureCodes.templateNotFound));
  await store.verifyTemplatePresence(shareId, 2);
  expect(share()).toMatchObject({ deleted: null, presenceVerified: false });
  lifecycle.noteReconnect?.();
  await vi.waitUntil(() => share().deleted === 'not-found');
});

test('nothing that was asked for one account arrives in the next', async () => {
  const { store, changeAccount } = await openStore();
  const asked = [
    store.loadTemplateForSourceAgent('pip'),
    store.verifyTemplatePresence(shareId, 2),
    store.remove(template()),
  ];
  changeAccount();
  await Promise.all(asked);
  expect(store.state.get()).toEqual({ shares: new Map(), sourceAgents: new Map() });
});

test('a team’s policy is there at the next start, for that team only', async () => {
  const first = await openStore();
  await first.noteOpenTeam({ kind: 'known', teamId: 7 });
  first.store.loadExportPolicy();
  await vi.waitUntil(() => first.stored.size > 0);
  const { store, noteOpenTeam } = await openStore(first.stored);
  await noteOpenTeam({ kind: 'known', teamId: 7 });
  expect(store.exportPolicy.get()).toMatchObject({ reach: 'team' });
  await noteOpenTeam({ kind: 'known', teamId: 8 });
  expect(store.exportPolicy.get()).toBeNull();
});

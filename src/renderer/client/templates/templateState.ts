import type { BotTemplate } from '../../../foundation/model/bots/botTemplate.ts';
import {
  isActiveVersion,
  isStaleTemplateCopy,
  laterOf,
  mergeBotTemplateCopies,
  mergeTemplateVisibility,
  sameBotTemplate,
} from '../../../foundation/model/bots/mergeBotTemplates.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';

// What the pages know of templates, and its pure transitions. A Bot's published copy is sticky: neither a draft
// nor a stale copy replaces it. A share that is marked as deleted takes no copies, and its mark outlives its Bot.

export interface ShareEntry {
  /** The copies that the pages were handed, by version. */
  saved: ReadonlyMap<number | undefined, BotTemplate>;
  versions: ReadonlyMap<number, ReadState<BotTemplate>>;
  deleted: 'user-deleted' | 'not-found' | null;
  presenceVerified: boolean;
  sourceAgentId?: string;
}

export interface TemplateState {
  shares: ReadonlyMap<string, ShareEntry>;
  /** Null: the Bot has no template. */
  sourceAgents: ReadonlyMap<string, ReadState<BotTemplate | null>>;
}

export const NO_TEMPLATES: TemplateState = { shares: new Map(), sourceAgents: new Map() };
export const EMPTY_SHARE: ShareEntry = {
  saved: new Map(),
  versions: new Map(),
  deleted: null,
  presenceVerified: false,
};

export const ready = <T>(value: T): ReadState<T> => ({ status: 'ready', value });
export const readyValue = <T>(read: ReadState<T> | undefined) =>
  read?.status === 'ready' ? read.value : undefined;

export const shareOf = ({ shares }: TemplateState, shareId: string) => shares.get(shareId) ?? EMPTY_SHARE;
export const templateOfAgent = ({ sourceAgents }: TemplateState, agentId: string | undefined) =>
  (agentId === undefined ? undefined : readyValue(sourceAgents.get(agentId))) ?? undefined;

/** Undefined takes the key out. */
export function withEntry<Key, Value>(map: ReadonlyMap<Key, Value>, key: Key, value: Value | undefined) {
  const next = new Map(map);
  if (value === undefined) next.delete(key);
  else next.set(key, value);
  return next;
}

export const withShare = (
  state: TemplateState,
  shareId: string,
  change: Partial<ShareEntry>,
): TemplateState => ({
  ...state,
  shares: withEntry(state.shares, shareId, { ...shareOf(state, shareId), ...change }),
});

export const withSource = (
  state: TemplateState,
  agentId: string,
  read: ReadState<BotTemplate | null>,
): TemplateState => ({
  ...state,
  sourceAgents: withEntry(state.sourceAgents, agentId, read),
});

export function agentOfShare(
  state: TemplateState,
  { shareId, sourceAgentId }: BotTemplate,
): string | undefined {
  const holders = state.sourceAgents.keys().filter((id) => templateOfAgent(state, id)?.shareId === shareId);
  return sourceAgentId ?? shareOf(state, shareId).sourceAgentId ?? holders.next().value;
}

/** The least stale of a share's copies. */
export function bestCopyOf(state: TemplateState, shareId: string): BotTemplate | undefined {
  const { saved, versions } = shareOf(state, shareId);
  const copies = [...versions.values().map(readyValue), ...saved.values()].filter(
    (copy) => copy !== undefined,
  );
  return copies.reduce<BotTemplate | undefined>(
    (current, incoming) => (isStaleTemplateCopy({ current, incoming }) ? current : incoming),
    undefined,
  );
}

/** Takes over what holds for the share as a whole; the content stays that of the held version. */
export function mergeShareFacts(held: BotTemplate, incoming: BotTemplate): BotTemplate {
  if (held.shareId !== incoming.shareId || isStaleTemplateCopy({ current: held, incoming })) return held;
  const activeVersion = incoming.activeVersion ?? held.activeVersion;
  const facts = withoutAbsent({
    activeVersion,
    active: isActiveVersion(held.version, activeVersion),
    published: held.published || (incoming.published ?? held.published),
    visibility: incoming.visibility ?? held.visibility,
    // A change of the whole share also holds for a version that waits.
    draftVisibility:
      held.draftVisibility && incoming.version === undefined ? incoming.visibility : held.draftVisibility,
    updatedAtMs: laterOf(held.updatedAtMs, incoming.updatedAtMs),
  });
  const merged = { ...held, ...facts };
  return sameBotTemplate(merged, held) ? held : merged;
}

const tellsOfShare = ({ visibility, activeVersion }: BotTemplate) =>
  visibility !== undefined || activeVersion !== undefined;

function applyToAgent(
  state: TemplateState,
  template: BotTemplate,
  agentId: string | undefined,
): TemplateState {
  if (agentId === undefined) return state;
  const held = templateOfAgent(state, agentId);
  const isHeldBack =
    held?.published && (!template.published || isStaleTemplateCopy({ current: held, incoming: template }));
  if (!isHeldBack) return withSource(state, agentId, ready({ ...template, sourceAgentId: agentId }));
  return tellsOfShare(template) ? withSource(state, agentId, ready(mergeShareFacts(held, template))) : state;
}

const mapValues = <Key, Value>(map: ReadonlyMap<Key, Value>, change: (value: Value) => Value) =>
  new Map(map.entries().map(([key, value]) => [key, change(value)]));

const toldOf = ({ saved, versions }: ShareEntry, template: BotTemplate) => ({
  saved: mapValues(saved, (held) => mergeShareFacts(held, template)),
  versions: mapValues(versions, (read) =>
    read.status === 'ready' ? ready(mergeShareFacts(read.value, template)) : read,
  ),
});

export function withSavedTemplate(state: TemplateState, template: BotTemplate): TemplateState {
  const { shareId, version } = template;
  const share = shareOf(state, shareId);
  if (share.deleted) return state;
  const { saved, versions } = toldOf(share, template);
  saved.set(version, template);
  if (version !== undefined)
    versions.set(
      version,
      ready(mergeBotTemplateCopies(readyValue(versions.get(version)) ?? template, template)),
    );
  const sourceAgentId = agentOfShare(state, template);
  const filed = withShare(state, shareId, { saved, versions, ...withoutAbsent({ sourceAgentId }) });
  return applyToAgent(filed, template, sourceAgentId);
}

export function withTemplateChange(state: TemplateState, change: BotTemplate): TemplateState {
  const share = shareOf(state, change.shareId);
  if (share.deleted || !tellsOfShare(change)) return state;
  const agentId = agentOfShare(state, change);
  const current = templateOfAgent(state, agentId) ?? bestCopyOf(state, change.shareId);
  // Asked before the merge, which moves the time of a stale copy forward.
  const isStale = isStaleTemplateCopy({ current, incoming: change });
  const resolved = {
    ...mergeTemplateVisibility({ current, incoming: change }),
    ...(isStale && withoutAbsent({ activeVersion: current?.activeVersion })),
  };
  const { saved, versions } = toldOf(share, resolved);
  const { published: _, active: __, ...copy } = resolved;
  if (!saved.has(resolved.version)) saved.set(resolved.version, copy);
  const isUnchanged =
    saved.entries().every(([version, held]) => held === share.saved.get(version)) &&
    versions
      .entries()
      .every(([version, read]) => readyValue(read) === readyValue(share.versions.get(version)));
  const changed = isUnchanged ? state : withShare(state, change.shareId, { saved, versions });
  return isStale ? changed : applyToAgent(changed, resolved, agentId);
}

export function withFetchedSource(
  state: TemplateState,
  agentId: string,
  fetched: BotTemplate | null,
): TemplateState {
  const held = templateOfAgent(state, agentId);
  if (!fetched) return withSource(state, agentId, ready(null));
  const copies = { current: held, incoming: fetched };
  // A draft of another share is news: the published one was deleted elsewhere.
  const isSameShare = held?.shareId === fetched.shareId;
  if (isSameShare && held.published && (!fetched.published || isStaleTemplateCopy(copies))) return state;
  if (!shareOf(state, fetched.shareId).deleted)
    return withSource(state, agentId, ready(mergeTemplateVisibility(copies)));
  return held && !isSameShare ? state : withSource(state, agentId, ready(null));
}

export function withoutAgents(state: TemplateState, agentIds: readonly string[]): TemplateState {
  const isListed = ({ sourceAgentId }: { sourceAgentId?: string }) =>
    agentIds.some((id) => id === sourceAgentId);
  const held = agentIds.map((id) => templateOfAgent(state, id)?.shareId);
  const dropped = [...state.shares].filter(
    ([shareId, share]) => held.includes(shareId) || isListed(share) || share.saved.values().some(isListed),
  );
  if (dropped.length === 0 && !agentIds.some((id) => state.sourceAgents.has(id))) return state;
  const shares = new Map(state.shares);
  for (const [shareId, share] of dropped) {
    if (share.deleted) shares.set(shareId, { ...EMPTY_SHARE, deleted: share.deleted });
    else shares.delete(shareId);
  }
  return {
    shares,
    sourceAgents: new Map(state.sourceAgents.entries().filter(([id]) => !agentIds.includes(id))),
  };
}

import { type LibraryPin, parseLibraryPin } from '../../../contracts/host/libraryPin.ts';
import { parseAgentId } from '../../../foundation/model/bots/agentId.ts';
import { AGENT_PANE_TABS, type AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isOneOf, isStringArray, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { type EmojiChoices, emojiChoicesOf } from './rememberedEmojis.ts';
import type { RecordForm } from './recordSlice.ts';

export const MENTION_RECENTS_CAP = 20;

/** Whom or what the user has mentioned in a prompt. */
export interface MentionRecent {
  kind: string;
  id: string;
}

/** What the shell remembers for one account on this computer. */
export interface AccountRecord extends EmojiChoices {
  /** In the order of the pins. */
  pinnedAgentIds: readonly string[];
  /** The box has heard of all these pins, so that its list may take their place. */
  hasJoinedCachedPins: boolean;
  /** The box has had these pins, but not the last change of them. */
  arePinsUnsent: boolean;
  collapsedSectionIds: readonly string[];
  isShareIntroDismissed: boolean;
  shareDisclosureDismissedAgentIds: readonly string[];
  isBotSuggestedDismissed: boolean;
  meetingSeenAgentIds: readonly string[];
  /** Newest first. */
  mentionRecents: readonly MentionRecent[];
  infoPaneTabs: ReadonlyMap<string, AgentPaneTab>;
  /** By Bot, the ids of the suggestions that the user has dismissed. */
  retiredBotSuggestions: ReadonlyMap<string, readonly string[]>;
  /** By Bot, how many next steps its details showed last. Their room is kept until they are known again. */
  nextStepCounts: ReadonlyMap<string, number>;
  /** What is pinned in each Bot's library. */
  libraryPins: ReadonlyMap<string, readonly LibraryPin[]>;
  /** The Bots whose pins the backend hasn't heard of, so that its lists mustn't take their place yet. */
  unjoinedPinAgentIds: readonly string[];
}

export const normalizePins = (ids: readonly string[]): string[] => [
  ...new Set(ids.flatMap((id) => parseAgentId(id) ?? [])),
];

const textsOf = (value: unknown): string[] => (isStringArray(value) ? value : []);

function mapOf<T>(value: unknown, read: (entry: unknown) => T | null): Map<string, T> {
  const map = new Map<string, T>();
  for (const [key, stored] of Object.entries(isUnknownRecord(value) ? value : {})) {
    const entry = read(stored);
    if (entry !== null) map.set(key, entry);
  }
  return map;
}

const mentionsOf = (value: unknown): MentionRecent[] =>
  (Array.isArray(value) ? value : [])
    .filter(isUnknownRecord)
    .flatMap(({ kind, id }) => (typeof kind === 'string' && typeof id === 'string' ? [{ kind, id }] : []))
    .slice(0, MENTION_RECENTS_CAP);

const libraryPinsOf = (stored: Record<string, unknown>) =>
  mapOf(stored.libraryPins, (pins) =>
    Array.isArray(pins) ? pins.flatMap((pin) => parseLibraryPin(pin) ?? []) : null,
  );

function unjoinedPinsOf({ unjoinedPinAgentIds: kept, ...stored }: Record<string, unknown>) {
  if (stored.isLibraryPinsJoined === true) return [];
  return isStringArray(kept) ? kept : [...libraryPinsOf(stored).keys()];
}

const readAccount = (stored: Record<string, unknown>): AccountRecord => ({
  pinnedAgentIds: normalizePins(textsOf(stored.pinnedAgentIds)),
  hasJoinedCachedPins: stored.hasJoinedCachedPins === true,
  arePinsUnsent: stored.arePinsUnsent === true,
  collapsedSectionIds: textsOf(stored.collapsedSectionIds),
  // It used to be dismissed for each Bot by itself.
  isShareIntroDismissed:
    stored.isShareIntroDismissed === true || textsOf(stored.shareIntroDismissedAgentIds).length > 0,
  shareDisclosureDismissedAgentIds: textsOf(stored.shareDisclosureDismissedAgentIds),
  isBotSuggestedDismissed: stored.isBotSuggestedDismissed === true,
  meetingSeenAgentIds: textsOf(stored.meetingSeenAgentIds),
  mentionRecents: mentionsOf(stored.mentionRecents),
  ...emojiChoicesOf(textsOf(stored.emojiRecents), textsOf(stored.pinnedEmojiIds)),
  infoPaneTabs: mapOf(stored.infoPaneTabs, (tab) => (isOneOf(AGENT_PANE_TABS, tab) ? tab : null)),
  retiredBotSuggestions: mapOf(stored.retiredBotSuggestions, (ids) => (isStringArray(ids) ? ids : null)),
  nextStepCounts: mapOf(stored.nextStepCounts, (count) => (typeof count === 'number' ? count : null)),
  libraryPins: libraryPinsOf(stored),
  unjoinedPinAgentIds: unjoinedPinsOf(stored),
});

export const accountForm: RecordForm<AccountRecord> = {
  slice: 'shell-account',
  read: readAccount,
  toStored: (record) => ({
    ...record,
    infoPaneTabs: Object.fromEntries(record.infoPaneTabs),
    retiredBotSuggestions: Object.fromEntries(record.retiredBotSuggestions),
    nextStepCounts: Object.fromEntries(record.nextStepCounts),
    libraryPins: Object.fromEntries(record.libraryPins),
    isLibraryPinsJoined: record.unjoinedPinAgentIds.length === 0,
  }),
  legacyKeys: ['pinnedAgents', 'reactionPins', 'mentionRecents'],
  readLegacy: (textOf) =>
    readAccount({
      pinnedAgentIds: parseJsonOrUndefined(textOf('pinnedAgents')),
      // Only Bots could be mentioned then.
      mentionRecents: textsOf(parseJsonOrUndefined(textOf('mentionRecents'))).map((id) => ({
        kind: 'assistants',
        id,
      })),
    }),
};

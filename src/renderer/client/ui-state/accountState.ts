import type { LibraryPin } from '../../../contracts/host/libraryPin.ts';
import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import { withMember } from '../../../foundation/withMember.ts';
import {
  type AccountRecord,
  EMOJI_RECENTS_CAP,
  MENTION_RECENTS_CAP,
  type MentionRecent,
  PINNED_EMOJI_CAP,
} from './accountRecord.ts';
import type { RecordSlice } from './recordSlice.ts';

type IdList = 'collapsedSectionIds' | 'shareDisclosureDismissedAgentIds' | 'meetingSeenAgentIds';

/** The cells and commands over what is remembered for the account, but for its pinned Bots. */
export function createAccountState({ record, change }: RecordSlice<AccountRecord>) {
  const field = <Name extends keyof AccountRecord>(name: Name) => viewOf(record, (account) => account[name]);
  const setMember = (list: IdList, id: string, isMember: boolean) =>
    change((now) => ({ [list]: withMember(now[list], id, isMember) }));
  return {
    collapsedSectionIds: field('collapsedSectionIds'),
    isShareIntroDismissed: field('isShareIntroDismissed'),
    shareDisclosureDismissedAgentIds: field('shareDisclosureDismissedAgentIds'),
    isBotSuggestedDismissed: field('isBotSuggestedDismissed'),
    meetingSeenAgentIds: field('meetingSeenAgentIds'),
    mentionRecents: field('mentionRecents'),
    emojiRecents: field('emojiRecents'),
    pinnedEmojiIds: field('pinnedEmojiIds'),
    infoPaneTabs: field('infoPaneTabs'),
    retiredBotSuggestions: field('retiredBotSuggestions'),
    libraryPins: field('libraryPins'),
    isLibraryPinsJoined: field('isLibraryPinsJoined'),

    setLibraryPins: (agentId: string, pins: readonly LibraryPin[]) =>
      change((now) => ({ libraryPins: new Map(now.libraryPins).set(agentId, pins) })),
    noteLibraryPinsJoined: () => change({ isLibraryPinsJoined: true }),
    setSectionCollapsed: (sectionId: string, isCollapsed: boolean) =>
      setMember('collapsedSectionIds', sectionId, isCollapsed),
    dismissShareIntro: () => change({ isShareIntroDismissed: true }),
    dismissShareDisclosure: (agentId: string) => setMember('shareDisclosureDismissedAgentIds', agentId, true),
    dismissBotSuggested: () => change({ isBotSuggestedDismissed: true }),
    markMeetingSeen: (agentId: string) => setMember('meetingSeenAgentIds', agentId, true),
    noteMention: ({ kind, id }: MentionRecent) =>
      change(({ mentionRecents }) => {
        const others = mentionRecents.filter((other) => other.kind !== kind || other.id !== id);
        return { mentionRecents: [{ kind, id }, ...others].slice(0, MENTION_RECENTS_CAP) };
      }),
    noteEmoji: (emojiId: string) =>
      change(({ emojiRecents }) => ({
        emojiRecents: [...new Set([emojiId, ...emojiRecents])].slice(0, EMOJI_RECENTS_CAP),
      })),
    /** When the list is full, the new emoji takes the place of the oldest. */
    setEmojiPinned: (emojiId: string, isPinned: boolean) =>
      change(({ pinnedEmojiIds }) => ({
        pinnedEmojiIds: withMember(pinnedEmojiIds, emojiId, isPinned).slice(-PINNED_EMOJI_CAP),
      })),
    setInfoPaneTab: (agentId: string, tab: AgentPaneTab) =>
      change(({ infoPaneTabs }) => ({ infoPaneTabs: new Map(infoPaneTabs).set(agentId, tab) })),
    retireBotSuggestion: (agentId: string, suggestionId: string) =>
      change(({ retiredBotSuggestions: retired }) => {
        const ids = withMember(retired.get(agentId) ?? [], suggestionId, true);
        return { retiredBotSuggestions: new Map(retired).set(agentId, ids) };
      }),
  };
}

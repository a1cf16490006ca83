import type { LibraryPin } from '../../../contracts/host/libraryPin.ts';
import type { AgentPaneTab } from '../../../foundation/model/bots/agentPane.ts';
import { viewOf } from '../../../foundation/resources/viewOf.ts';
import { withMember } from '../../../foundation/withMember.ts';
import { type AccountRecord, MENTION_RECENTS_CAP, type MentionRecent } from './accountRecord.ts';
import { withPinnedEmoji, withRecentEmoji } from './rememberedEmojis.ts';
import type { RecordSlice } from './recordSlice.ts';

type IdList = 'collapsedSectionIds' | 'shareDisclosureDismissedAgentIds' | 'meetingSeenAgentIds';

/** The cells and commands over what is remembered for the account, except its pinned Bots. */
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
    nextStepCounts: field('nextStepCounts'),
    libraryPins: field('libraryPins'),
    unjoinedPinAgentIds: field('unjoinedPinAgentIds'),

    setLibraryPins: (agentId: string, pins: readonly LibraryPin[]) =>
      change((now) => ({ libraryPins: new Map(now.libraryPins).set(agentId, pins) })),
    noteLibraryPinsJoined: (agentId: string) =>
      change((now) => ({ unjoinedPinAgentIds: withMember(now.unjoinedPinAgentIds, agentId, false) })),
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
    noteEmoji: (emojiId: string) => change((now) => withRecentEmoji(now, emojiId)),
    setEmojiPinned: (emojiId: string, isPinned: boolean) =>
      change((now) => withPinnedEmoji(now, emojiId, isPinned)),
    setInfoPaneTab: (agentId: string, tab: AgentPaneTab) =>
      change(({ infoPaneTabs }) => ({ infoPaneTabs: new Map(infoPaneTabs).set(agentId, tab) })),
    retireBotSuggestion: (agentId: string, suggestionId: string) =>
      change(({ retiredBotSuggestions: retired }) => {
        const ids = withMember(retired.get(agentId) ?? [], suggestionId, true);
        return { retiredBotSuggestions: new Map(retired).set(agentId, ids) };
      }),
    noteNextStepCount: (agentId: string, count: number) =>
      change(({ nextStepCounts }) => ({ nextStepCounts: new Map(nextStepCounts).set(agentId, count) })),
  };
}

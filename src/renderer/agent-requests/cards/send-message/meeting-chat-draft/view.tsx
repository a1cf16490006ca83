import { draftEntryOf } from '../../../drafts/DraftEntry.tsx';
import { MeetingChatDraftCard } from '../../../drafts/meeting-chat/MeetingChatDraftCard.tsx';

export default draftEntryOf('meeting-chat-draft', MeetingChatDraftCard);

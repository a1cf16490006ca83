import { draftEntryOf } from '../../../drafts/DraftEntry.tsx';
import { SlackDraftCard } from '../../../drafts/slack/SlackDraftCard.tsx';

export default draftEntryOf('slack-draft', SlackDraftCard);

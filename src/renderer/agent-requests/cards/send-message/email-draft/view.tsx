import { draftEntryOf } from '../../../drafts/DraftEntry.tsx';
import { EmailDraftCard } from '../../../drafts/email/EmailDraftCard.tsx';

export default draftEntryOf('email-draft', EmailDraftCard);

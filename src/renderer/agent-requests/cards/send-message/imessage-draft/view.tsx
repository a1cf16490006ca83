import { draftEntryOf } from '../../../drafts/DraftEntry.tsx';
import { IMessageDraftCard } from '../../../drafts/text/IMessageDraftCard.tsx';

export default draftEntryOf('imessage-draft', IMessageDraftCard);

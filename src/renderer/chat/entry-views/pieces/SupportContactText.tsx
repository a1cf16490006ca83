import { outsideAddresses } from '../../../../foundation/model/addresses/outsideAddresses.ts';
import { Message } from '../../../platform/messages/Message.tsx';
import { LinkAnchor } from '../../links/LinkAnchor.tsx';
import { text } from './messages.ts';

const SUPPORT_EMAIL = outsideAddresses.supportEmail;

export const SupportContactText = () => (
  <Message
    id={text.contactSupport}
    values={{ SUPPORT_EMAIL }}
    components={{
      0: <LinkAnchor href={`mailto:${SUPPORT_EMAIL}`} target="_blank" rel="noopener noreferrer" />,
    }}
  />
);

import type { MessageValues } from '../../../foundation/messages/compiledMessage.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { Message } from '../../platform/messages/Message.tsx';
import './shareCardText.css';

interface ShareCardTextProps {
  id: MessageId;
  values?: MessageValues;
  /** How the words within `<0>` stand out: `subline` sets them below the rest. */
  marker?: 'plain' | 'subline';
}

/** A sentence about what a shared Bot brings. */
export const ShareCardText = ({ id, values = {}, marker = 'plain' }: ShareCardTextProps) => (
  <KitText as="p" level="body2" dir="auto" className="tamb-share-card-text">
    <Message id={id} values={values} components={{ 0: <strong data-marker={marker} /> }} />
  </KitText>
);

import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../../messages.ts';
import './unknownMessageCard.css';

/** For what a newer version shows. */
export function UnknownMessageCard({ content }: { content?: string | undefined }) {
  const say = useTranslate();
  return (
    <div className="tamb-unknown-message-card">
      {content && <KitText as="p">{content}</KitText>}
      <KitText as="p" level={content ? 'label' : 'body1'} color="secondary">
        {say(content ? text.unknownMessageWithText : text.unknownMessage)}
      </KitText>
    </div>
  );
}

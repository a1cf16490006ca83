import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text } from '../messages.ts';
import './chatDropOverlay.css';

export type ChatDropOverlayProps = { form: 'vault' } | { form?: 'badge'; label?: string };

/** Covers its positioned parent while files are dragged over it. */
export function ChatDropOverlay(props: ChatDropOverlayProps) {
  const say = useTranslate();
  return (
    <div className="tamb-chat-drop-overlay" aria-hidden>
      {props.form === 'vault' ? (
        <>
          <Icon name="camera" size={32} color="secondary" />
          <KitText level="heading3">{say(text.vaultDropTitle)}</KitText>
          <KitText color="secondary">{say(text.vaultDropHint)}</KitText>
        </>
      ) : (
        <span className="tamb-chat-drop-overlay__badge">
          <Icon name="paperclip" />
          {props.label ?? say(text.dropToAttach)}
        </span>
      )}
    </div>
  );
}

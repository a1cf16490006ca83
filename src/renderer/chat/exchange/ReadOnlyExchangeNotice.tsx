import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import './readOnlyExchangeNotice.css';

export interface ReadOnlyExchangeNoticeProps {
  accessibleName?: string;
  text?: string;
  onClose?: () => void;
}

/** In place of the composer. */
export function ReadOnlyExchangeNotice({
  accessibleName,
  text: words,
  onClose,
}: ReadOnlyExchangeNoticeProps) {
  const say = useTranslate();
  return (
    <div
      className="tamb-exchange-readonly-notice"
      role="note"
      aria-label={accessibleName ?? say(text.readOnlyConversation)}
    >
      {onClose ? (
        // The chip that opened the exchange is gone with the chat's rows, so the focus goes to this button.
        <Button variant="secondary" size="lg" autoFocus onClick={onClose}>
          {say(text.closeChat)}
        </Button>
      ) : (
        <>
          <Icon name="lock" />
          {words ?? say(text.viewOnly)}
        </>
      )}
    </div>
  );
}

import { KitSpinner } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import './listeners.css';
import { text } from './messages.ts';

/** Shown while the user finishes elsewhere. */
export function ListenerHandoffNotice({ displayName, onReopen }: { displayName: string; onReopen(): void }) {
  const say = useTranslate();
  return (
    <div className="tamb-listener-handoff">
      <KitSpinner size="sm" />
      <KitText color="secondary" role="status">
        {say(text.handoff, { displayName })}
      </KitText>
      <Button size="lg" variant="secondary" onClick={onReopen}>
        {say(text.reopen)}
      </Button>
    </div>
  );
}

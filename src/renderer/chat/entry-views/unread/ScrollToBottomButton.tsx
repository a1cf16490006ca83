import { KitRoundIconButton } from '../../../platform/app-kit/buttons/buttons.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../../messages.ts';
import './scrollToBottomButton.css';

export function ScrollToBottomButton({ isShown, onJump }: { isShown: boolean; onJump: () => void }) {
  const say = useTranslate();
  return (
    <KitRoundIconButton
      className="tamb-scroll-to-bottom"
      icon="arrow-down"
      aria-label={say(text.scrollToBottom)}
      data-shown={isShown || undefined}
      onClick={onJump}
    />
  );
}

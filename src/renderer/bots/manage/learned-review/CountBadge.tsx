import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import './countBadge.css';
import { text } from './messages.ts';

export function CountBadge({ count }: { count: number }) {
  const say = useTranslate();
  if (count === 0) return null;
  return (
    <KitText level="caption" weight="medium" className="tamb-review-count">
      {say(text.count, { count })}
    </KitText>
  );
}

import { KitShimmerText, KitTypingIndicator } from '../../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import './workingRow.css';

/** Stands where the answer will. */
export function WorkingRow({ name }: { name: string }) {
  const say = useTranslate();
  return (
    <div className="tamb-activity">
      <KitTypingIndicator />
      <KitShimmerText>{say(text.working, { name })}</KitShimmerText>
    </div>
  );
}

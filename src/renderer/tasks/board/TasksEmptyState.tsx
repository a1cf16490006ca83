import { AvatarMark } from '../../platform/app-kit/avatar/AvatarMark.tsx';
import { KitShimmerText } from '../../platform/app-kit/status/activity.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export function TasksEmptyState() {
  const say = useTranslate();
  return (
    <div className="tamb-tasks-view__empty">
      <span className="tamb-tasks-view__sample" aria-hidden>
        <AvatarMark avatarKey="tasks-empty-state" color="blue" shape="blob" size="sm" />
        <KitShimmerText isPaused>{say(text.emptySample)}</KitShimmerText>
      </span>
      <KitText as="h2" level="heading3">
        {say(text.emptyTitle)}
      </KitText>
      <KitText color="secondary">{say(text.emptyHint)}</KitText>
    </div>
  );
}

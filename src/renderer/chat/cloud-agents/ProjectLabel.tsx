import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Marks a coding run that leads others. */
export function ProjectLabel() {
  const label = useTranslate()(text.project);
  return (
    <KitText role="note" aria-label={label} data-project-label="" level="caption" weight="medium">
      {label}
    </KitText>
  );
}

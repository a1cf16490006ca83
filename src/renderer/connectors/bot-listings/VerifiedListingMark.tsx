import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';

export function VerifiedListingMark({ categories }: { categories: readonly string[] }) {
  const label = useTranslate()(text.verified);
  if (!categories.some((category) => category.toLowerCase() === 'verified')) return null;
  return (
    <Tooltip content={label}>
      <Icon name="check-circle" size={12} role="img" aria-label={label} />
    </Tooltip>
  );
}

import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { TemplateShare } from './useTemplateShare.ts';

const COPY_LABELS = { idle: text.copyLink, copied: text.copied, error: text.copyFailed };

/** One button for both steps, so that the focus stays on it when publishing is done. */
export function TemplateShareAction({
  share,
  variant,
}: {
  share: TemplateShare;
  variant: 'primary' | 'secondary';
}) {
  const say = useTranslate();
  const { ref, accepts } = usePressGuard({ about: share.template });
  if (share.isPublished)
    return (
      <Button
        variant={variant}
        size="md"
        title={say(text.copyLinkTitle)}
        leadingIcon={share.copyStatus === 'copied' ? 'check' : 'link'}
        onClick={share.copyLink}
      >
        {say(COPY_LABELS[share.copyStatus])}
      </Button>
    );
  if (!share.isAvailable) return null;
  return (
    <Button
      ref={ref}
      variant="primary"
      size="md"
      isPending={share.isPublishing}
      onClick={(event) => accepts(event) && share.publish()}
    >
      {say(share.isPublishing ? text.publishing : text.publish)}
    </Button>
  );
}

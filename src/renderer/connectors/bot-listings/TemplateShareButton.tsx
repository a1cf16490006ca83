import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { text } from './messages.ts';

export function TemplateShareButton({ shareUrl }: { shareUrl: string }) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  const label = say(isCopied ? text.copied : text.share);
  return (
    <IconButton
      icon={isCopied ? 'check' : 'arrow-bracket-from-up'}
      variant="ghost"
      size="lg"
      rounded
      aria-label={label}
      title={label}
      onClick={() => void copy(shareUrl)}
    />
  );
}

import { botShareLinkOf } from '../../../../foundation/model/links/referenceLinks.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { useCopiedFlag } from '../../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';

export function CopyBotLinkButton({ agentId }: { agentId: string }) {
  const label = useTranslate()(text.copyLink);
  const [isCopied, copy] = useCopiedFlag();
  return (
    <IconButton
      icon={isCopied ? 'check' : 'link'}
      rounded
      size="lg"
      aria-label={label}
      title={label}
      onClick={() => void copy(botShareLinkOf(agentId))}
    />
  );
}

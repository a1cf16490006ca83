import { botShareLinkOf } from '../../../../foundation/model/links/referenceLinks.ts';
import { KitIconButton } from '../../../platform/app-kit/buttons/buttons.tsx';
import { useCopiedFlag } from '../../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';

export function CopyBotLinkButton({ agentId }: { agentId: string }) {
  const label = useTranslate()(text.copyLink);
  const [isCopied, copy] = useCopiedFlag();
  return (
    <KitIconButton
      icon={isCopied ? 'check' : 'link'}
      shape="circle"
      size="lg"
      aria-label={label}
      title={label}
      onClick={() => void copy(botShareLinkOf(agentId))}
    />
  );
}

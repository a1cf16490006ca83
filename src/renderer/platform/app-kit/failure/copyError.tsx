import { useCopiedFlag } from '../../clipboard/useCopyStatus.ts';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { KitLabelSwap } from '../text/KitLabelSwap.tsx';
import './copyError.css';
import { errorText } from './errorText.ts';
import { text } from './messages.ts';

export function KitCopyErrorButton({ error }: { error: unknown }) {
  const { label, copy } = useErrorCopy(error);
  return (
    <Button variant="ghost" onClick={copy}>
      {label}
    </Button>
  );
}

/** The same button, as a link in a text. */
export function KitCopyErrorLink({ error }: { error: unknown }) {
  const { label, copy } = useErrorCopy(error);
  return (
    <button type="button" className="tamb-error-boundary__copy" onClick={copy}>
      {label}
    </button>
  );
}

function useErrorCopy(error: unknown) {
  const say = useTranslate();
  const [isCopied, copy] = useCopiedFlag();
  const labels = { idle: say(text.copyError), copied: say(text.copied) };
  return {
    label: <KitLabelSwap active={isCopied ? 'copied' : 'idle'} labels={labels} />,
    copy: () => void copy(errorText(error)),
  };
}

import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { ButtonSize } from '../../platform/ui-kit/buttons/buttonAppearance.ts';
import { ToggleIconButton } from '../../platform/ui-kit/buttons/ToggleIconButton.tsx';
import { text } from './messages.ts';

export function CopyCodeButton({ code }: { code: string }) {
  const [copied, copy] = useCopiedFlag();
  return <CopyCodePlate copied={copied} onCopy={() => void copy(code)} />;
}

export interface CopyCodePlateProps {
  copied: boolean;
  onCopy(): void;
  size?: ButtonSize;
}

/** Only shows whether the code is copied. */
export function CopyCodePlate({ copied, onCopy, size = 'sm' }: CopyCodePlateProps) {
  const say = useTranslate();
  return (
    <span className="ui-code-block-copy" data-copied={copied ? '' : undefined}>
      <ToggleIconButton
        variant="ghost"
        size={size}
        icon="copy"
        pressedIcon="check"
        pressed={copied}
        onPressedChange={(isPressed) => isPressed && onCopy()}
        aria-label={say(copied ? text.copied : text.copyCode)}
        {...(copied && { tone: 'success' })}
      />
    </span>
  );
}

import { memo, type RefObject } from 'react';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import type { ButtonSize } from '../../platform/ui-kit/buttons/buttonAppearance.ts';
import { ToggleIconButton } from '../../platform/ui-kit/buttons/ToggleIconButton.tsx';
import { text } from './messages.ts';

/** Takes the code by reference, so that the button isn't drawn again for each streamed word. */
export const CopyCodeButton = memo(function CopyCodeButton({ code }: { code: RefObject<string> }) {
  const [copied, copy] = useCopiedFlag();
  return <CopyCodePlate copied={copied} onCopy={() => void copy(code.current)} />;
});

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

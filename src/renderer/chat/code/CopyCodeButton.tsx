import { memo, type RefObject } from 'react';
import { useCopiedFlag } from '../../platform/clipboard/useCopyStatus.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ToggleIconButton } from '../../platform/ui-kit/buttons/ToggleIconButton.tsx';
import { text } from './messages.ts';

/** Takes the code by reference, so that the button isn't drawn again for each streamed word. */
export const CopyCodeButton = memo(function CopyCodeButton({ code }: { code: RefObject<string> }) {
  const say = useTranslate();
  const [copied, copy] = useCopiedFlag();
  return (
    <span className="ui-code-block-copy" data-copied={copied ? '' : undefined}>
      <ToggleIconButton
        variant="ghost"
        size="sm"
        icon="copy"
        pressedIcon="check"
        pressed={copied}
        onPressedChange={(isPressed) => isPressed && void copy(code.current)}
        aria-label={say(copied ? text.copied : text.copyCode)}
        {...(copied && { tone: 'success' })}
      />
    </span>
  );
});

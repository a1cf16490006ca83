import type { CSSProperties } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { hotkeyText } from '../../../platform/input/hotkeyText.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { ToggleIconButton } from '../../../platform/ui-kit/buttons/ToggleIconButton.tsx';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import { Kbd } from '../../../platform/ui-kit/text/Kbd.tsx';
import { text } from './messages.ts';
import type { CanvasDesignState } from './useCanvasDesign.ts';

export interface CanvasDesignToggleProps {
  design: CanvasDesignState;
  style?: CSSProperties | undefined;
  onToggle(): void;
}

export function CanvasDesignToggle({ design, style, onToggle }: CanvasDesignToggleProps) {
  const say = useTranslate();
  const isMac = useClient().desktop.initialEnvironment.platform === 'mac';
  if (design.sourceFile === null) return null;
  const label = say(design.isActive ? text.doneCommenting : text.startCommenting);
  return (
    <Tooltip
      content={
        <>
          {label} <Kbd shortcut={hotkeyText('mod+shift+c', isMac, say)} variant="bare" />
        </>
      }
    >
      <ToggleIconButton
        icon="chat-bubble"
        variant="ghost"
        aria-label={label}
        aria-keyshortcuts={isMac ? 'Meta+Shift+C' : 'Control+Shift+C'}
        pressed={design.isActive}
        onPressedChange={onToggle}
        {...(style && { style })}
      />
    </Tooltip>
  );
}

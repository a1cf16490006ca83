import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';

export function ComputerConnectingIcon({ isConnecting }: { isConnecting: boolean }) {
  const say = useTranslate();
  if (!isConnecting) return <Icon name="device-desktop" size="sm" aria-hidden />;
  return (
    <>
      <ProgressRingGlyph indeterminate size={16} trackStyle={LINE} fillStyle={LINE} />
      {say(text.connecting)}
    </>
  );
}

const LINE = { strokeWidth: 1.5 };

import { useState } from 'react';
import { useExposedGate } from '../../client/experiments/featureGates.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { NETWORK_DEBUGGER_GATE, NetworkDebugger } from '../../settings-rows/NetworkDebugger.tsx';
import { SettingCard } from '../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../settings-rows/SettingsSection.tsx';
import { text } from './messages.ts';

// LATER(general-settings): the microphone and hardware acceleration come first, and show without the gate.
export function SystemSection() {
  const hasDebugger = useExposedGate(NETWORK_DEBUGGER_GATE);
  if (!hasDebugger) return null;
  return (
    <SettingsSection anchorId="system">
      <NetworkDebuggerSetting />
    </SettingsSection>
  );
}

function NetworkDebuggerSetting() {
  const say = useTranslate();
  const [isOpen, setOpen] = useState(false);
  return (
    <SettingCard anchorId="network-debugger">
      <Button onClick={() => setOpen(true)}>{say(text.networkDebugger)}</Button>
      {isOpen && <NetworkDebugger onClose={() => setOpen(false)} />}
    </SettingCard>
  );
}

import { useEffect } from 'react';
import { useClient } from '../../client/useClient.tsx';
import type { EntrypointViewProps } from '../../platform/navigation/catalog/entrypoint.ts';
import type { SettingsParams } from '../../settings-rows/anchors.ts';
import { SettingsFocusFrame } from '../../settings-rows/SettingsFocusFrame.tsx';
import './computerSettings.css';
import { ComputerUseSection } from './mac/ComputerUseSection.tsx';
import { MessagesSection } from './mac/MessagesSection.tsx';
import { ComputersSection } from './machines/ComputersSection.tsx';
import { BotComputerSettings } from './update/BotComputerSettings.tsx';

export function ComputersSettingsPane({ link }: EntrypointViewProps<SettingsParams>) {
  const { machines, desktop } = useClient();
  useEffect(() => void machines.load(), [machines]);
  const isMac = desktop.initialEnvironment.platform === 'mac';
  return (
    <SettingsFocusFrame focus={link.params?.focusSetting ?? null}>
      <ComputersSection />
      {isMac && <MessagesSection />}
      {isMac && <ComputerUseSection />}
      <BotComputerSettings />
    </SettingsFocusFrame>
  );
}

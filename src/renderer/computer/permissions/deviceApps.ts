import { useEffect } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useFeatureGate, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { text } from './messages.ts';

const APPS = {
  reminders: { toolId: 'reminders', bundleId: 'com.apple.reminders' },
  calendar: { toolId: 'calendar', bundleId: 'com.apple.iCal' },
  contacts: { toolId: 'contacts', bundleId: 'com.apple.AddressBook' },
  notes: { toolId: 'notes', bundleId: 'com.apple.Notes' },
  mail: { toolId: 'mail', bundleId: 'com.apple.mail' },
  location: { toolId: 'location', bundleId: 'com.apple.locationd' },
} as const;

export type DeviceApp = keyof typeof APPS;

const DEVICE_APPS = Object.keys(APPS) as DeviceApp[];

/** A tool belongs to the app that a word of its id names, as in the host. A phone's location counts as location too. */
export function appOfToolId(toolId: string | undefined): DeviceApp | undefined {
  const words = toolId?.split(/[^a-z]+/) ?? [];
  return DEVICE_APPS.find((app) => words.includes(app));
}

export const toolIdOfApp = (app: DeviceApp): string => APPS[app].toolId;

export const bundleIdOfApp = (app: DeviceApp): string => APPS[app].bundleId;

export const appOfBundleId = (bundleId: string): DeviceApp | undefined =>
  DEVICE_APPS.find((app) => APPS[app].bundleId === bundleId);

export const deviceAppTexts = (app: DeviceApp): { label: MessageId; secondLine: MessageId } => ({
  label: text[app],
  secondLine: text[`${app}Use`],
});

/** Without `app`, the gate of all apps but Mail. */
export function useDeviceAppGate(isEnabled: boolean, app?: DeviceApp): boolean {
  const gate = app === 'mail' ? 'tamb_mac_mail_drafts' : 'orvo_bot_apple_apps';
  const logExposure = useLogGateExposure();
  useEffect(() => {
    if (isEnabled) logExposure(gate);
  }, [isEnabled, gate, logExposure]);
  return useFeatureGate(gate) && isEnabled;
}

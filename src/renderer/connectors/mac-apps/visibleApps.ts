import { useEffect, useMemo } from 'react';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { foldText } from '../../../foundation/searchWords.ts';
import { useAccessFlag } from '../../client/account/access.ts';
import { useFeatureGate, useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { useDeviceToolStates } from '../../client/integrations/useDeviceToolStates.ts';
import { useIsMac, useMacAvailability } from '../../client/integrations/useMacAvailability.ts';
import { useClient } from '../../client/useClient.tsx';
import { toolIdOfApp, useDeviceAppGate } from '../../computer/permissions/deviceApps.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { MAC_APP_KEYS, type MacAppKey, macAppTexts } from './macApps.ts';
import { text } from './messages.ts';
import { messagesConnectionOf } from './messagesConnection.ts';
import { useMessagesState } from './useMessagesState.ts';

export interface MacCategory {
  key: 'mac';
  label: string;
}

const MESSAGES_GATE = 'tamb_messages_tools';
const MAIL_GATE = 'tamb_mac_mail_drafts';
const APPLE_APPS_GATE = 'orvo_bot_apple_apps';

/** The category of the user’s Mac. Null on other computers, and for accounts without connectors of their own. */
export function useMacCategory({ enabled }: { enabled: boolean }): MacCategory | null {
  const say = useTranslate();
  const isMac = useIsMac();
  const hasAppleApps = useDeviceAppGate(enabled && isMac);
  const messages = useMacAvailability(MESSAGES_GATE);
  const mail = useMacAvailability(MAIL_GATE);
  const logExposure = useLogGateExposure();
  useEffect(() => {
    if (enabled && messages !== 'unsupported') logExposure(MESSAGES_GATE);
    if (enabled && mail !== 'unsupported') logExposure(MAIL_GATE);
  }, [enabled, messages, mail, logExposure]);
  const isLimited = useAccessFlag('orvoConnectorsOnly');
  const isOffered =
    enabled && !isLimited && (hasAppleApps || messages === 'available' || mail === 'available');
  const label = say(text.category);
  return useMemo(() => (isOffered ? { key: 'mac', label } : null), [isOffered, label]);
}

/** In the order of `MAC_APP_KEYS`, and only those that the query names. */
export function useVisibleMacApps(query = ''): readonly MacAppKey[] {
  const say = useTranslate();
  const isMac = useIsMac();
  const messages = useMacAvailability(MESSAGES_GATE) === 'available';
  const mail = useMacAvailability(MAIL_GATE) === 'available';
  const appleApps = useFeatureGate(APPLE_APPS_GATE) && isMac;
  const isLimited = useAccessFlag('orvoConnectorsOnly');
  const wanted = foldText(query.trim());
  return useMemo(
    () =>
      MAC_APP_KEYS.filter(
        (app) => !isLimited && (app === 'messages' ? messages : app === 'mail' ? mail : appleApps),
      ).filter((app) => foldText(say(macAppTexts(app).name)).includes(wanted)),
    [say, isLimited, messages, mail, appleApps, wanted],
  );
}

/** Mail needs two permissions: to open drafts, and to press "Send". */
const toolIdsOf = (app: MacAppKey): readonly string[] => {
  if (app === 'messages' || app === 'obsidian') return [];
  return app === 'mail' ? ['mail', 'mail_send'] : [toolIdOfApp(app)];
};

export function useConnectedMacApps(apps: readonly MacAppKey[]): readonly MacAppKey[] {
  const { obsidianVault } = useClient();
  const hasVault = apps.includes('obsidian');
  useEffect(() => {
    if (hasVault) void obsidianVault.load();
  }, [hasVault, obsidianVault]);
  const messages = useMessagesState({ isNeeded: apps.includes('messages') });
  const vault = useStoreSelector(obsidianVault.snapshots, (state) => shownValue(state)?.path);
  const states = useDeviceToolStates(apps.flatMap(toolIdsOf));
  return apps.filter((app) => {
    if (app === 'obsidian') return Boolean(vault);
    if (app === 'messages') return messages && messagesConnectionOf(messages).kind === 'connected';
    return toolIdsOf(app).every((toolId) => states.get(toolId) === 'ready');
  });
}

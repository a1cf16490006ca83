import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import type { DesktopBridge } from '../../../contracts/bridges/desktopBridge.ts';
import { createClientPersistence } from '../../client/persistence/persistenceStore.ts';
import { createSliceRegistry } from '../../client/persistence/sliceRegistry.ts';
import { openQuickChatDrafts } from '../../client/send/quickChatDrafts.ts';
import { createPromptWriter } from '../../client/send/writtenPrompts.ts';
import { installCrashClient, tagPageFailures } from '../../client/telemetry/crashClient.ts';
import { createReports } from '../../client/telemetry/reports.ts';
import { assembleDesktopClient } from '../../client/transport/desktopClient.ts';
import { quickChatStore } from '../../client/transport/quickChatLine.ts';
import { trackKeyboardNavigation } from '../../platform/behaviours/keyboardNavigation.ts';
import { EditMenu } from '../../platform/edit-menu/EditMenu.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { installFaultReporter } from '../../platform/faultReports.ts';
import { showLanguage } from '../../platform/messages/activeCatalog.ts';
import { applyTypeface } from '../../platform/theme/applyTypeface.ts';
import { openMainBotSlice } from './mainBot.ts';
import { QuickChat } from './QuickChat.tsx';

/**
 * The page of the small window over other applications. It has no client, and so is there at once: it stores what is
 * written, and the main window does the rest.
 */
export function openQuickChat(bridge: DesktopBridge): void {
  const { dataset, lang } = document.documentElement;
  void showLanguage(lang);
  installFaultReporter(window, bridge.faults);
  trackKeyboardNavigation(document);
  const desktop = assembleDesktopClient(bridge);
  const reports = createReports(desktop);
  tagPageFailures('window', 'quick-chat');
  installCrashClient(reports);
  const wearTheme = ({ resolved }: { resolved: string }) => void (dataset.theme = resolved);
  const speak = ({ resolved }: { resolved: string }) => void showLanguage(resolved);
  desktop.subscribe({
    'theme-changed': wearTheme,
    'language-changed': speak,
    'experiments-changed': ({ featureGates }) => applyTypeface(featureGates),
  });
  // Nobody has told the page what was changed while it loaded.
  reportOutcome('quick-chat', desktop.getThemeState().then(wearTheme));
  reportOutcome('quick-chat', desktop.getLanguageState().then(speak));
  const registry = createSliceRegistry({
    store: createClientPersistence(desktop),
    report: reports.reportClientFailure,
  });
  createRoot(document.getElementById('root')!).render(
    <StrictMode>
      <QuickChat
        store={quickChatStore()}
        desktop={desktop}
        readBot={openMainBotSlice(registry).read}
        left={openQuickChatDrafts(registry)}
        write={createPromptWriter(registry)}
      />
      <EditMenu paste={() => desktop.pasteIntoPage()} />
    </StrictMode>,
  );
}

import { useEffect, useEffectEvent, useState } from 'react';
import { useIsRebuildLocked } from '../client/box/rebuild/useComputerRebuild.ts';
import { useUpdates } from '../client/preferences/lazyUpdateStores.ts';
import { useSidebarLayout } from '../client/ui-state/useUiState.ts';
import { useClient } from '../client/useClient.tsx';
import { reportOutcome } from '../platform/errorReports.ts';
import { lazyModule } from '../platform/lazyModule.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { isUpdateRequired, updateCommands } from './lateFacts.ts';
import { updatePaletteCommand } from './paletteCommand.ts';
import { followTypedFields } from './typedFields.ts';
import { useRestartQuestion } from './useUpdateRestart.ts';
import { useUpdateStatus } from './useUpdateStatus.ts';
import { watchUpdatePromptsShown } from './watchPromptsShown.ts';

const UpdateCover = lazyModule(() => import('./cover/UpdateCover.tsx')).component(
  (module) => module.UpdateCover,
);

/** What a window does about updates wherever the user is. */
export function UpdateNotices() {
  const { desktop, unsentAnswers, typedForms, voiceFloor } = useClient();
  const { updateStatus, updatePrompt } = useUpdates();
  const status = useUpdateStatus();
  const ask = useEffectEvent(useRestartQuestion());
  useEffect(() => {
    // A chat's own window has neither sidebar nor palette, and leaves the menu's wishes to the main one.
    if (desktop.popoutAgentId !== null) return;
    return updateStatus.subscribeRestartToUpdate(({ version }) =>
      reportOutcome('update-restart', ask(version)),
    );
  }, [desktop, updateStatus]);
  const hasSidebar = useSidebarLayout().mode !== 'hidden';
  // The pill stays away while the Bots' computer is built anew.
  const hasPill = !useIsRebuildLocked() && hasSidebar;
  useEffect(() => {
    if (desktop.popoutAgentId !== null) return;
    return watchUpdatePromptsShown({ updatePrompt, updateStatus: updateStatus.snapshots, hasPill });
  }, [desktop, updatePrompt, updateStatus, hasPill]);
  useEffect(() => {
    const fields = followTypedFields();
    const stopListening = desktop.subscribe({
      'restart-planned'() {
        // Nothing opens a chat's own window again after a restart.
        const isOwnWindow = desktop.popoutAgentId !== null;
        // Somebody who has a text read out may listen from across the room.
        const isSpeaking = voiceFloor.own.get() !== null;
        const isWriting = unsentAnswers.hasAny() || typedForms.hasAny() || fields.hasUnsaved();
        if (isOwnWindow || isSpeaking || isWriting)
          reportOutcome('update-restart', desktop.objectToRestart());
      },
    });
    return () => {
      stopListening();
      fields.stop();
    };
  }, [desktop, unsentAnswers, typedForms, voiceFloor]);
  useUpdateCommand();
  const [hasCover, setHasCover] = useState(false);
  const isRequired = status?.isBelowMinimumVersion === true;
  if (isRequired && !hasCover) setHasCover(true);
  useEffect(() => isUpdateRequired.set(isRequired), [isRequired]);
  return status && hasCover && <UpdateCover status={status} onGone={() => setHasCover(false)} />;
}

function useUpdateCommand(): void {
  const say = useTranslate();
  const { desktopWindow } = useClient();
  const { updateStatus, updatePrompt } = useUpdates();
  const state = useUpdateStatus()?.state;
  const isComputerApplying = useIsRebuildLocked();
  const ask = useEffectEvent(useRestartQuestion('palette'));
  useEffect(() => {
    const command = updatePaletteCommand({
      say,
      state,
      isComputerApplying,
      check: () => reportOutcome('update-check', updateStatus.check()),
      openUpdatesSettings: () => desktopWindow.ingestOpenSettings({ pane: 'updates', anchor: null }),
      openRestartConfirm: (version) => reportOutcome('update-restart', ask(version)),
    });
    updateCommands.set(
      command ? [{ ...command, noteShown: () => updatePrompt.reportPaletteShown(state) }] : [],
    );
    return () => updateCommands.set([]);
  }, [say, state, isComputerApplying, updateStatus, updatePrompt, desktopWindow]);
}

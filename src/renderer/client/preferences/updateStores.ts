import type { ModuleDeps } from '../clientModule.ts';
import { createUpdatePromptReporter } from './updatePrompt.ts';
import { createUpdateStatusResource } from './updateStatus.ts';

export type UpdateStores = ReturnType<typeof createUpdateStores>;

export function createUpdateStores(deps: Pick<ModuleDeps, 'desktop' | 'reports' | 'clock'>) {
  const updateStatus = createUpdateStatusResource(deps);
  const stopListening = deps.desktop.subscribe({
    'update-status-changed': updateStatus.ingestStatus,
    'restart-to-update': updateStatus.ingestRestartToUpdate,
  });
  void updateStatus.connect();
  return {
    updateStatus,
    updatePrompt: createUpdatePromptReporter(deps.reports),
    dispose() {
      stopListening();
      updateStatus.dispose();
    },
  };
}

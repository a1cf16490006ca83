import type { Stop } from '../../../foundation/ports/listeners.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { createSerialQueue } from '../serialQueue.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';

export interface ViewedSurface {
  agentId: string | null;
  taskId?: string | null;
  viewedAtMs?: number | null;
  isMainChatBeside?: boolean;
}

/** Tells the host which conversation the user looks at. */
export interface ViewingPresence {
  watch(subscribe: (onChange: () => void) => Stop): Stop;
  clear(): void;
}

const reportOf = ({ agentId, taskId, viewedAtMs, isMainChatBeside }: ViewedSurface) =>
  agentId
    ? {
        agentId,
        ...withoutAbsent({
          taskId: taskId || undefined,
          viewedAtMs: viewedAtMs ?? undefined,
          isMainChatBeside: (taskId && isMainChatBeside) || undefined,
        }),
      }
    : { agentId: null };

export function createViewingPresence(deps: {
  desktop: Pick<DesktopClient, 'setViewingAgent'>;
  readSurface(): ViewedSurface;
  isDisposed(): boolean;
}): ViewingPresence {
  const queue = createSerialQueue('client-presence');
  let reported: ReturnType<typeof reportOf> | null = null;

  const post = (surface: ViewedSurface) =>
    queue.post(async () => {
      const report = reportOf(surface);
      if (structuralEquals(report, reported)) return;
      await deps.desktop.setViewingAgent(report);
      reported = report;
    });
  const postCurrent = () => {
    if (!deps.isDisposed()) post(deps.readSurface());
  };

  return {
    watch(subscribe) {
      const stop = subscribe(postCurrent);
      postCurrent();
      return stop;
    },
    clear: () => post({ agentId: null }),
  };
}

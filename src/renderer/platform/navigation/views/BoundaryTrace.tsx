import { Profiler, type ProfilerProps, type ReactNode, useEffect } from 'react';
import { useNavigationRuntime } from './NavigationProvider.tsx';

/** Only the profiling build of React calls the last two, and its types leave them out. */
interface TracedProfilerProps extends ProfilerProps {
  onCommit(id: string, phase: string, effectMs: number, commitMs: number): void;
  onPostCommit(id: string, phase: string, effectMs: number): void;
}

const TracedProfiler = Profiler as React.ComponentType<TracedProfilerProps>;

/** Takes the times of what a view does on its way to the screen. */
export function BoundaryTrace({ id, children }: { id: string; children: ReactNode }) {
  const { trace } = useNavigationRuntime();
  const follow = trace.dismissalOf(id);
  useEffect(() => follow(), [follow]);
  return (
    <TracedProfiler
      id={id}
      onRender={(_, _phase, durationMs, _baseMs, startMs, commitMs) =>
        trace.onRender(id, durationMs, startMs, commitMs)
      }
      onCommit={(_, _phase, effectMs, commitMs) => trace.onCommit(id, effectMs, commitMs)}
      onPostCommit={(_, _phase, effectMs) => trace.onPostCommit(id, effectMs)}
    >
      {children}
    </TracedProfiler>
  );
}

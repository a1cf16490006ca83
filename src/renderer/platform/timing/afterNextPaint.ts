import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';

const boundary = createTaskBoundaryPolicy({ name: 'tamb-first-paint' });

/** Runs once what is there has been painted, or at once in a window that nobody sees, which gets no frames. */
export function afterNextPaint(run: () => void): void {
  const goOn = () => {
    cancelAnimationFrame(frame);
    document.removeEventListener('visibilitychange', goOn);
    boundary.arm(run);
  };
  // A frame's callbacks run before it is painted, and the task after them once it has been.
  const frame = requestAnimationFrame(goOn);
  document.addEventListener('visibilitychange', goOn);
  if (document.hidden) goOn();
}

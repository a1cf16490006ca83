import { createTaskBoundaryPolicy } from '../../../foundation/timing/taskBoundary.ts';

const boundary = createTaskBoundaryPolicy({ name: 'tamb-first-paint' });

/** A frame's callbacks run before it is painted, and the task after them once it has been. */
export function afterNextPaint(run: () => void): void {
  requestAnimationFrame(() => boundary.arm(run));
}

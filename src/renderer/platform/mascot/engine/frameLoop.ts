import { createFramePolicy } from '../../../../foundation/page/frame.ts';
import type { TurnRun } from '../../../../foundation/page/turnRun.ts';
import { captureError } from '../../errorReports.ts';

/** Takes the seconds since the loop was joined; the time of a hidden page doesn't count. */
export type OnFrame = (seconds: number) => void;

interface Member {
  onFrame: OnFrame;
  joinedAt: number;
}

// One request for a frame serves all mascots of a page. They also move in a window without the focus.
const policy = createFramePolicy({ name: 'mascot-frames', park: 'hidden' });
const members = new Set<Member>();
let run: TurnRun | null = null;
let now = 0;

/** Calls back with every frame that the page paints, until the returned function is called. */
export function joinFrames(onFrame: OnFrame): () => void {
  const member = { onFrame, joinedAt: run ? now : 0 };
  members.add(member);
  if (!run) {
    now = 0;
    run = policy.arm(({ elapsedMs }) => drawFrame(elapsedMs / 1000));
  }
  return () => {
    members.delete(member);
    if (members.size > 0) return;
    run?.cancel();
    run = null;
  };
}

function drawFrame(seconds: number): 'done' | undefined {
  now = seconds;
  for (const member of [...members]) {
    if (!members.has(member)) continue;
    try {
      member.onFrame(seconds - member.joinedAt);
    } catch (error) {
      // One broken face must not stop all the others.
      members.delete(member);
      captureError(error, { area: 'mascot' });
    }
  }
  if (members.size > 0) return undefined;
  run = null;
  return 'done';
}

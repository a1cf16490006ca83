import { useEffect, useState } from 'react';
import { createFramePolicy } from '../../../../foundation/page/frame.ts';

const frames = createFramePolicy({ name: 'usage-breakdown-reveal', park: 'hidden' });

/** False until the view was painted once. What takes long to draw waits for that, and the pane opens at once. */
export function useFirstFrame(): boolean {
  const [isPainted, setPainted] = useState(false);
  useEffect(() => {
    const run = frames.arm(({ frame }) => {
      // The first frame may still be the one that paints the view.
      if (frame < 1) return;
      setPainted(true);
      return 'done';
    });
    return () => run.dispose();
  }, []);
  return isPainted;
}

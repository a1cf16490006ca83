import { type CellView, createCell } from '../../../foundation/resources/cell.ts';

/** An element over which a Bot's screen is laid. The screen itself never moves: that would load it anew. */
export interface MountedFrame {
  agentId: string;
  frame: HTMLElement;
  hasConnectingPlaceholder: boolean;
  shape: 'rounded' | 'square';
  dialogHost: HTMLElement | null;
}

export interface ComputerFrames {
  mounted: readonly MountedFrame[];
  /** Out of sight in the computer pane; their screens stay connected. */
  hidden: readonly Pick<MountedFrame, 'agentId' | 'frame'>[];
}

const frames = createCell<ComputerFrames>({ mounted: [], hidden: [] }, { name: 'computer-frames' });
export const computerFrames: CellView<ComputerFrames> = frames;

const FRAME_PROPERTY = '--tamb-computer-frame';

export function mountComputerFrame(
  frame: HTMLElement,
  agentId: string,
  options: Partial<Pick<MountedFrame, 'hasConnectingPlaceholder' | 'shape'>> = {},
): () => void {
  const { hasConnectingPlaceholder = false, shape = 'rounded' } = options;
  const dialogHost = frame.closest<HTMLElement>('[role="dialog"]');
  const others = <One extends { frame: HTMLElement }>(all: readonly One[]) =>
    all.filter((one) => one.frame !== frame && one.frame.isConnected);
  frame.style.setProperty(FRAME_PROPERTY, shape);
  frames.update(({ mounted, hidden }) => ({
    mounted: [...others(mounted), { agentId, frame, hasConnectingPlaceholder, shape, dialogHost }],
    hidden: others(hidden),
  }));
  return () => {
    const kept = frame.closest('.tamb-computer-pane') ? [{ agentId, frame }] : [];
    frames.update(({ mounted, hidden }) => ({
      mounted: others(mounted),
      hidden: [...others(hidden), ...kept],
    }));
    frame.style.removeProperty(FRAME_PROPERTY);
  };
}

import { Component, createRef } from 'react';
import { copyTranscriptStage, installStageCopy, type StageCopy } from '../../plane/switching/stageCopy.ts';
import type { StageSource } from '../../plane/switching/stageHold.ts';

export interface HeldTranscriptFrameProps {
  held: StageSource | null;
  isRowsInstallPending: boolean;
  onRowsInstallUnheld: () => void;
  onCopyRefused: () => void;
}

type Taken = StageCopy | 'refused' | null;

/**
 * A still picture of the last conversation, over the stage while the next one is laid out. A class, since only class
 * components get to see the stage before React changes it.
 */
export class HeldTranscriptFrame extends Component<HeldTranscriptFrameProps> {
  private readonly frame = createRef<HTMLDivElement>();

  override componentDidMount() {
    const { held, isRowsInstallPending, onRowsInstallUnheld } = this.props;
    if (isRowsInstallPending && !held) onRowsInstallUnheld();
  }

  override getSnapshotBeforeUpdate(before: HeldTranscriptFrameProps): Taken {
    const parent = this.frame.current?.parentElement;
    if (before.held || !this.props.held || !parent) return null;
    const stage = parent.querySelector<HTMLElement>(':scope > [data-transcript-frame="live"]');
    return (stage && copyTranscriptStage(stage)) ?? 'refused';
  }

  override componentDidUpdate(_props: HeldTranscriptFrameProps, _state: unknown, taken: Taken) {
    const { held, isRowsInstallPending, onRowsInstallUnheld, onCopyRefused } = this.props;
    const frame = this.frame.current;
    if (taken === 'refused') onCopyRefused();
    else if (taken && frame) installStageCopy(frame, taken);
    else if (!held && frame?.hasChildNodes()) frame.replaceChildren();
    if (isRowsInstallPending && (taken === 'refused' || !held)) onRowsInstallUnheld();
  }

  override render() {
    return <div ref={this.frame} data-transcript-frame="held" hidden={!this.props.held} aria-hidden inert />;
  }
}

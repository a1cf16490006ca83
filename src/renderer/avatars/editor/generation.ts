import type { RefObject } from 'react';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { AvatarImageActions } from '../imageActions.ts';
import { type Candidate, defaultCrop, type SourceImage } from './crop.ts';
import { loadAndDownscale } from './imagePipeline.ts';

export interface AvatarGeneration {
  generateImage: AvatarImageActions['generateImage'];
  description: string;
  /** Counts the user's choices. Only the latest may change the editor. */
  selectionSeqRef: RefObject<number>;
  isEditorClosed(): boolean;
  commitDismissedResult(source: SourceImage): Promise<unknown>;
  setCandidate(candidate: Candidate): void;
  setError(message: string): void;
  setIsGenerating(isGenerating: boolean): void;
}

/** A picture takes a while, so closing the editor doesn't give it up: the Bot gets it all the same. */
export async function runAvatarGeneration(run: AvatarGeneration): Promise<void> {
  const sequence = ++run.selectionSeqRef.current;
  const isLatest = () => run.selectionSeqRef.current === sequence;
  try {
    const dataUrl = await run.generateImage({ description: run.description });
    if (!isLatest()) return;
    const source = await loadAndDownscale(dataUrl);
    if (!isLatest()) return;
    if (run.isEditorClosed())
      await run
        .commitDismissedResult(source)
        .catch((error: unknown) => captureError(error, { area: 'avatar-editor' }));
    else run.setCandidate({ source, crop: defaultCrop(source), fileName: null });
  } catch (error) {
    if (isLatest()) run.setError(errorMessage(error));
  } finally {
    if (isLatest()) run.setIsGenerating(false);
  }
}

/**
 * The order in which looks were chosen, over all editors. If the user closes an editor while it generates and picks
 * another look in the next, the later look has to stay.
 */
export function createLookOrder() {
  const latestSaved = new Map<string, number>();
  let count = 0;
  return {
    choose: () => ++count,
    /** Answers whether the Bot may get this look: not if a later one has been saved. */
    admit(agentId: string, look: number): boolean {
      if (look < (latestSaved.get(agentId) ?? 0)) return false;
      latestSaved.set(agentId, look);
      return true;
    },
  };
}

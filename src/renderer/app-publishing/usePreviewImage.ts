import { useState } from 'react';
import type { PublishProposal } from '../../contracts/coordinator/cloudAgents.ts';
import { useCloudAgentInfo } from '../client/cloud-agents/useCloudAgentInfo.ts';

export type PreviewImage =
  { kind: 'artifact'; filePath: string; state: 'present' | 'pending' } | { kind: 'url'; src: string };

/** How the app looks. A picture that the run has left stays, also when the run no longer lists it. */
export function usePreviewImage({
  bcId,
  previewImageBoxPath,
  previewImageUrl,
}: Pick<PublishProposal, 'bcId' | 'previewImageBoxPath' | 'previewImageUrl'>): PreviewImage | null {
  const [seenPath, setSeenPath] = useState<string>();
  const artifacts = useCloudAgentInfo(previewImageBoxPath ? bcId : null)?.artifacts;
  const isListed =
    artifacts?.kind === 'listed' && artifacts.files.some(({ boxPath }) => boxPath === previewImageBoxPath);
  if (isListed && seenPath !== previewImageBoxPath) setSeenPath(previewImageBoxPath);
  if (previewImageBoxPath) {
    const isPresent = isListed || seenPath === previewImageBoxPath;
    return { kind: 'artifact', filePath: previewImageBoxPath, state: isPresent ? 'present' : 'pending' };
  }
  return previewImageUrl ? { kind: 'url', src: previewImageUrl } : null;
}

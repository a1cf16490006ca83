import { useState } from 'react';
import { useCelebration } from '../../avatars/useCelebration.ts';
import { isPublished, isUnpublished } from '../../client/sharing/publishing.ts';
import { isPrivateToViewer } from '../../client/team/teamBotRules.ts';
import { useClient } from '../../client/useClient.tsx';
import { useShareBroadening } from '../sharing/broadening.ts';
import { usePublishInterruption } from '../sharing/interruption.ts';
import { useAgentFlip } from './useAgentFlip.ts';

interface FlipCallbacks {
  onFailure?(error?: unknown): void;
}

export function useTeamBotPublish(
  botId: string,
  { onFailure, onPublished }: FlipCallbacks & { onPublished?(): void } = {},
) {
  const { botPublishing, roster } = useClient();
  const broadening = useShareBroadening(botId);
  const askAboutCarried = usePublishInterruption(botId);
  const [askingFor, setAskingFor] = useState<string | null>(null);
  const celebrate = useCelebration();
  const flip = useAgentFlip({
    agentId: botId,
    pending: 'publishing',
    flip: botPublishing.publish,
    settled: isPublished,
    captureTag: 'team-bot-publish',
    onFailure,
    onSettled() {
      celebrate(botId);
      onPublished?.();
    },
  });
  const status = askingFor === botId ? 'publishing' : flip.status;

  function publish() {
    if (status === 'publishing') return;
    const bot = roster.agentNow(botId);
    const endAsking = () => setAskingFor((id) => (id === botId ? null : id));
    setAskingFor(botId);
    broadening.askIfNeeded(
      { isPrivateToViewer: bot !== undefined && isPrivateToViewer(bot), addedAudience: 'broad' },
      () =>
        void askAboutCarried().then((isWanted) => {
          endAsking();
          if (isWanted) void flip.run();
        }),
      endAsking,
    );
  }
  return { status, publish };
}

export function useTeamBotUnpublish(
  botId: string,
  { onFailure, onUnpublished }: FlipCallbacks & { onUnpublished?(): void } = {},
) {
  const { status, run } = useAgentFlip({
    agentId: botId,
    pending: 'unpublishing',
    flip: useClient().botPublishing.unpublish,
    settled: isUnpublished,
    captureTag: 'team-bot-unpublish',
    onFailure,
    onSettled: onUnpublished,
  });
  return { status, unpublish: () => void run() };
}

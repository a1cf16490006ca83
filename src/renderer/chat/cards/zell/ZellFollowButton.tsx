import type { SocialProfile } from '../../../../card-formats/zell/zell.ts';
import { zellFollowUrlOf, zellProfileUrlOf } from '../../../../foundation/model/links/zellLinks.ts';
import { useConnectionStatus } from '../../../client/integrations/useConnectionStatus.ts';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useZellFollowState } from '../../answers/useZellFollowState.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { hasLanded } from '../actions/askAgent.ts';
import { useAskAgent, useUnsentToast } from '../actions/useAskAgent.ts';
import { CardLinkButton } from '../kit/CardLinkButton.tsx';
import { text } from './messages.ts';

interface ZellFollowButtonProps {
  user: SocialProfile;
  canAsk: boolean;
  onFollowAsked?(): void;
}

export function ZellFollowButton({ user, canAsk, onFollowAsked }: ZellFollowButtonProps) {
  const { username, following } = user;
  const say = useTranslate();
  const openLink = useLinkOpener();
  const ask = useAskAgent();
  const tellUnsent = useUnsentToast();
  const follow = useZellFollowState({ agentId: useTranscriptInteractions().agentId, username });
  const isUnconnected = following === undefined && follow.state === undefined;
  // The account may have been connected since the card was sent.
  const connection = useConnectionStatus(isUnconnected && user.viewerZellConnected === false ? 'zell' : null);
  if (user.self || (following === undefined && user.viewerZellConnected !== false)) return null;
  if (following)
    return <CardLinkButton url={zellProfileUrlOf(username)}>{say(text.following)}</CardLinkButton>;

  const needsConnection = isUnconnected && connection !== 'connected';
  const press = async () => {
    if (!needsConnection || !canAsk || !ask) {
      follow.markOpened();
      openLink(zellFollowUrlOf(username));
    } else if (follow.claim()) {
      onFollowAsked?.();
      const asked = ask(`Connect my Zell account so I can follow @${username}`);
      if (await hasLanded('zell-follow-connect', asked)) return;
      follow.release();
      tellUnsent();
    }
  };
  return (
    <Button
      variant="primary"
      disabled={needsConnection && connection === 'loading'}
      onClick={() => void press()}
    >
      {say(text.follow)}
    </Button>
  );
}

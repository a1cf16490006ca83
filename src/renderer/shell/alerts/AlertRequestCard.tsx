import { AgentPhotoOrMark } from '../../avatars/AgentAvatar.tsx';
import { AudienceAvatar, SharedResources } from '../../bots/sharing/resources/SharedResources.tsx';
import type { AlertCard } from '../../client/notices/alertCards.ts';
import { ConsentCardItems, ConsentCardMedia } from '../../connectors/sign-in/consent.tsx';
import { SuiteCard } from '../../connectors/suites/SuiteCard.tsx';
import type { OpenConfirm } from '../../platform/app-kit/dialog/ask.ts';
import { ConfirmQuestion } from '../../platform/app-kit/dialog/ConfirmQuestion.tsx';

const MARK_PX = 44;

interface AlertRequestCardProps {
  card: AlertCard;
  question: OpenConfirm;
  onClosed(): void;
}

/** A question that brings a card. It opens only with this code, so nobody confirms before the card is there. */
export function AlertRequestCard({ card, ...props }: AlertRequestCardProps) {
  switch (card.kind) {
    case 'team-agent':
      return <ConfirmQuestion {...props} mark={<AgentPhotoOrMark agent={card.agent} sizePx={MARK_PX} />} />;
    case 'connector-consent':
      return (
        <ConfirmQuestion {...props} mark={<ConsentCardMedia card={card} />}>
          {() => <ConsentCardItems />}
        </ConfirmQuestion>
      );
    case 'connector-suite':
      return <ConfirmQuestion {...props}>{(isBusy) => <SuiteCard {...{ card, isBusy }} />}</ConfirmQuestion>;
    case 'bot-share-resources':
      return (
        <ConfirmQuestion {...props} mark={<AudienceAvatar audience={card.audience} size={MARK_PX} />}>
          {(isBusy) => <SharedResources {...{ card, isBusy }} />}
        </ConfirmQuestion>
      );
  }
}

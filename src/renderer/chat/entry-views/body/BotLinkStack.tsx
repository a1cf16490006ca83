import { useFeatureViews } from '../../featureViews.ts';
import { LINK_CARD_GAP_PX, LINK_CARD_PX } from '../../links/linkItems.ts';
import '../../links/links.css';
import { useRosterBot } from '../pieces/useRosterBot.ts';

/** The card below a message that ends in a Bot's link. Its height is reserved before its code has loaded. */
export function BotLinkStack({ botId }: { botId: string }) {
  const { BotLinkCard } = useFeatureViews();
  const bot = useRosterBot(botId);
  if (!bot) return null;
  return (
    <div
      className="tamb-message-link-items"
      data-find-skip="card"
      style={{ height: LINK_CARD_PX, marginBlockStart: LINK_CARD_GAP_PX }}
    >
      <BotLinkCard botId={botId} />
    </div>
  );
}

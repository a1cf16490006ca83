import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useTravelCardActions } from '../actions/useTravelCardActions.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { type DiningItemView, diningItemView, diningLinkOf } from './diningFacts.ts';
import { CardFrame, CardLine } from '../kit/CardFrame.tsx';
import { YelpLogoButton } from '../map/credits.tsx';
import './dining.css';
import { diningTexts } from './diningTexts.ts';
import { text } from './messages.ts';
import { RestaurantTile, type RestaurantTileProps } from './RestaurantTile.tsx';

/** It holds no state: a reservation shows on the card with which the Bot answers. */
export default function DiningCard({ card, at }: ResultCardProps<'dining'>) {
  const texts = diningTexts(card, useTexts());
  const open = useLinkOpener();
  const { ask } = useTravelCardActions(at.entryId);
  return (
    <DiningPicks
      picks={card.restaurants.map((each) => diningItemView(each, card, ask !== null))}
      texts={texts}
      onPickTime={({ restaurant, timesOpenYelp }, slot) =>
        timesOpenYelp ? open(restaurant.url) : ask?.(...texts.bookRequest(restaurant, slot))
      }
      onPickAction={({ restaurant }, action) =>
        action === 'join_waitlist'
          ? ask?.(...texts.waitlistRequest(restaurant))
          : open(diningLinkOf(restaurant))
      }
    />
  );
}

function DiningPicks({
  picks,
  ...shared
}: { picks: DiningItemView[] } & Omit<RestaurantTileProps, 'view' | 'size'>) {
  const say = useTranslate();
  return (
    <CardFrame label={say(text.dining)}>
      <div className="tamb-restaurant-tiles" role="group" aria-label={say(text.picks)}>
        {picks.map((view, index) => (
          <RestaurantTile
            key={view.restaurant.id}
            {...shared}
            view={view}
            size={index === 0 ? 'hero' : 'compact'}
          />
        ))}
      </div>
      <footer className="tamb-dining-footer">
        <YelpLogoButton />
        <CardLine>{shared.texts.summary}</CardLine>
      </footer>
    </CardFrame>
  );
}

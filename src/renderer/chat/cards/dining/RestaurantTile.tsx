import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { type DiningAction, type DiningItemView, type DiningSlot, slotKeyOf } from './diningFacts.ts';
import { CardLine, CardSection } from '../kit/CardFrame.tsx';
import { CardPicture } from '../kit/CardPicture.tsx';
import { YelpRating } from '../map/credits.tsx';
import type { DiningNoticeView, DiningTexts } from './diningTexts.ts';
import { text } from './messages.ts';

export interface RestaurantTileProps {
  view: DiningItemView;
  size: 'hero' | 'compact';
  texts: DiningTexts;
  onPickTime(view: DiningItemView, slot: DiningSlot): void;
  onPickAction(view: DiningItemView, action: DiningAction): void;
}

const ACTION_LABELS = {
  join_waitlist: text.joinWaitlist,
  open_yelp: text.openYelp,
  finish_on_yelp: text.finishOnYelp,
};
const ACTION_NAMES = { join_waitlist: text.joinWaitlistAt, open_yelp: text.openYelpFor };

export function RestaurantTile({ view, size, texts, onPickTime, onPickAction }: RestaurantTileProps) {
  const say = useTranslate();
  const { restaurant, notice, times, action } = view;
  const { name, photoUrl, rating, address } = restaurant;
  const isHero = size === 'hero';
  return (
    <article className="tamb-restaurant-tile" data-size={size} aria-label={name}>
      {photoUrl && <CardPicture url={photoUrl} icon="utensils" size="fill" />}
      <CardSection>
        <div className="tamb-restaurant-tile__text">
          <KitText
            as="h3"
            level={isHero ? 'heading3' : 'body1'}
            weight={isHero ? 'semibold' : 'medium'}
            truncate
          >
            <bdi>{name}</bdi>
          </KitText>
          {rating && <YelpRating rating={rating.value} ratingCount={rating.count} />}
          <CardLine>{texts.factsOf(restaurant)}</CardLine>
          {isHero && address && <CardLine>{address}</CardLine>}
        </div>
        {notice && <DiningNotice notice={texts.noticeOf(notice)} />}
        {times.length > 0 && (
          <div className="tamb-restaurant-tile__times">
            {times.map((slot) => {
              const { time } = texts.slotOf(slot);
              const purpose = view.timesOpenYelp
                ? say(text.timeOnYelp, { name, time })
                : texts.bookRequest(restaurant, slot)[1];
              return (
                <DiningTimeButton
                  key={slotKeyOf(slot)}
                  label={time}
                  purpose={purpose}
                  onPress={() => onPickTime(view, slot)}
                />
              );
            })}
          </div>
        )}
        {action && (
          <Button
            className="tamb-restaurant-tile__action"
            variant={action === 'finish_on_yelp' ? 'primary' : 'secondary'}
            aria-label={action === 'finish_on_yelp' ? undefined : say(ACTION_NAMES[action], { name })}
            onClick={() => onPickAction(view, action)}
          >
            {say(ACTION_LABELS[action])}
          </Button>
        )}
      </CardSection>
    </article>
  );
}

const DiningTimeButton = ({
  label,
  purpose,
  onPress,
}: {
  label: string;
  purpose: string;
  onPress(): void;
}) => (
  <button
    type="button"
    className="tamb-dining-time"
    aria-label={purpose}
    title={purpose}
    onClick={() => onPress()}
  >
    <KitText level="body2" weight="medium" truncate>
      {label}
    </KitText>
  </button>
);

const DiningNotice = ({ notice }: { notice: DiningNoticeView }) => (
  <KitText as="p" className="tamb-dining-notice" level="body2" data-tone={notice.tone}>
    {notice.text}
  </KitText>
);

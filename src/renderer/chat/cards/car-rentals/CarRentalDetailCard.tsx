import type { CardOfKind } from '../../../../card-formats/resultCard.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useLocalAnswer } from '../../answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../entry-views/pieces/TranscriptInteractions.tsx';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import { CardFollowUpBar } from '../actions/CardFollowUpBar.tsx';
import { useShowMore } from '../actions/useShowMore.ts';
import { cardAnswerKeyOf } from '../cardAnswerKey.ts';
import type { ResultCardProps } from '../cardKind.ts';
import type { ExtraPicks } from './carRentalFacts.ts';
import { CardFooter, CardFrame, CardLine, CardSection } from '../kit/CardFrame.tsx';
import { CardPicture } from '../kit/CardPicture.tsx';
import { CardRows } from '../kit/CardRows.tsx';
import { cancellationText } from '../order-outcomes/stayTexts.ts';
import { text as travelText } from '../travel/messages.ts';
import { joinWithDots, bidiIsolated } from '../travel/resultTexts.ts';
import { TravelFacts } from '../travel/TravelFacts.tsx';
import { usePriceState } from '../travel/usePriceState.ts';
import { type CarRentalTexts, carRentalTexts } from './carRentalTexts.ts';
import { extrasRequest, rentalDetailRequest } from './carRequests.ts';
import { CarExtrasLine, ExtraRow, RentalCharges } from './extras.tsx';
import { pickUpText, text } from './messages.ts';

const NO_PICKS: ExtraPicks = new Map();

export default function CarRentalDetailCard(props: ResultCardProps<'car_rental_detail'>) {
  const { card, at } = props;
  const { rental, trip, extras } = card;
  const { vehicle, pickUp } = rental;
  const texts = useTexts();
  const { say } = texts;
  const carTexts = carRentalTexts(texts);
  const { ask, isStale, showsRefresh } = usePriceState(props);
  const { shown, focus, showMore } = useShowMore(extras, at);
  const { CarRentalsStage } = useFeatureViews();
  const stage = useCardStage<null>();
  const { value: picks = NO_PICKS, record: setPicks } = useLocalAnswer(
    'car-extras',
    at.agentId,
    cardAnswerKeyOf(at),
  );
  const { holdEntry } = useTranscriptInteractions();
  function pick(extraId: string, quantity: number) {
    // Each pick may add a line to the charges, and the next press on "+" is meant for the same extra.
    holdEntry?.(at.entryId, 'always');
    setPicks(new Map(picks).set(extraId, quantity));
  }
  const wanted = extrasRequest(card, picks);
  const name = carTexts.nameOf(vehicle);
  const included = joinWithDots(...rental.included.map(({ label }) => label));

  return (
    <>
      <CardFrame label={name}>
        <header className="tamb-travel-head">
          <CardPicture url={vehicle.photo} icon="car" size="fill" />
          <div className="tamb-travel-lines">
            <KitText as="h3" level="heading3" truncate>
              <bdi>{name}</bdi>
            </KitText>
            <CardLine>
              {joinWithDots(
                vehicle.model && carTexts.classOf(vehicle),
                carTexts.featuresOf(vehicle),
                !!vehicle.bags && say(text.bags, { bags: vehicle.bags }),
              )}
            </CardLine>
            <CarRentalSummary card={card} texts={carTexts} />
          </div>
        </header>
        <TravelFacts
          facts={[
            {
              id: 'pick-up',
              label: say(text.pickUp),
              value: joinWithDots(say(pickUpText[pickUp.kind]), pickUp.address),
            },
            { id: 'mileage', label: say(text.mileage), value: carTexts.mileageOf(rental) },
            { id: 'cancellation', label: say(text.cancellation), value: cancellationText(rental, texts) },
            ...(included ? [{ id: 'included', label: say(text.included), value: included }] : []),
          ]}
        />
        <CardSection>
          <CarExtrasLine isStale={isStale} extraCount={extras.length} />
        </CardSection>
        {extras.length > 0 && (
          <CardRows label={say(text.extras)}>
            {shown.map((extra) => (
              <ExtraRow
                key={extra.id}
                ref={focus.tileRef(extra.id)}
                extra={extra}
                quantity={picks.get(extra.id) ?? 0}
                onChange={(quantity) => pick(extra.id, quantity)}
              />
            ))}
          </CardRows>
        )}
        <RentalCharges card={card} picks={picks} />
        <CardFooter>
          {ask && wanted && (
            <Button variant="primary" onClick={() => ask(wanted)}>
              {say(text.askExtras)}
            </Button>
          )}
          <Button onClick={({ currentTarget }) => stage.open(null, currentTarget)}>{say(text.seeCar)}</Button>
        </CardFooter>
      </CardFrame>
      <CardFollowUpBar
        followUps={{ showsMore: shown.length < extras.length, showsRefresh }}
        moreLabel={say(text.moreExtras)}
        refreshLabel={say(travelText.refreshPrices)}
        onShowMore={showMore}
        onRefresh={ask && (() => ask(...rentalDetailRequest(rental, trip, texts)))}
      />
      {stage.portal((_, close) => (
        <CarRentalsStage {...{ card, at }} onClose={close} />
      ))}
    </>
  );
}

function CarRentalSummary({
  card: { rental, trip },
  texts,
}: {
  card: CardOfKind<'car_rental_detail'>;
  texts: CarRentalTexts;
}) {
  const say = useTranslate();
  return (
    <>
      <KitText weight="medium" truncate>
        {say(text.totalForDays, { total: texts.moneyOf(rental.price.total), days: texts.daysOf(trip) })}
      </KitText>
      <CardLine>{joinWithDots(bidiIsolated(rental.company.name), texts.datesOf(trip))}</CardLine>
    </>
  );
}

import { useRef, useState } from 'react';
import type {
  CarRental,
  CarRentalDetailCard,
  CarRentalsCard,
} from '../../../../card-formats/car-rentals/carRentals.ts';
import type { CarTrip } from '../../../../card-formats/car-rentals/carSearch.ts';
import { cardListOf } from '../../../../card-formats/entryCards.ts';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useEntriesSelector } from '../../../chat/cards/actions/useEntriesSelector.ts';
import { carRentalTexts } from '../../../chat/cards/car-rentals/carRentalTexts.ts';
import { rentalDetailRequest } from '../../../chat/cards/car-rentals/carRequests.ts';
import { pickUpText, text as carText } from '../../../chat/cards/car-rentals/messages.ts';
import { rentalTripKey } from '../../../chat/cards/car-rentals/carRentalFacts.ts';
import { CardPicture } from '../../../chat/cards/kit/CardPicture.tsx';
import { cancellationText } from '../../../chat/cards/order-outcomes/stayTexts.ts';
import { joinWithDots, bidiIsolated } from '../../../chat/cards/travel/resultTexts.ts';
import { TravelFacts } from '../../../chat/cards/travel/TravelFacts.tsx';
import type { StageProps } from '../../../chat/featureViews.ts';
import { CardStage } from '../../../chat/stage/CardStage.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useReadingFocus } from '../../../platform/behaviours/useReadingFocus.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Text } from '../../../platform/ui-kit/text/Text.tsx';
import '../../stage-parts/stageParts.css';
import { newestCardBy, useTravelDetail } from '../useTravelDetail.ts';
import './carStage.css';
import { text } from './messages.ts';
import { OtherCars } from './OtherCars.tsx';
import { PriceSection } from './PriceSection.tsx';
import { ConditionsSection, ExtrasSection, IncludedSection } from './sections.tsx';

const newestRentalDetail = newestCardBy('car_rental_detail', rentalTripKey);

/** The newest search that found the rental. */
function searchWith(entries: readonly TranscriptEntry[], rentalKey: string): CarRentalsCard | undefined {
  return entries
    .flatMap((entry) => cardListOf(entry)?.items ?? [])
    .flatMap(({ card }) => (card.kind === 'car_rentals' ? card : []))
    .findLast(({ rentals, search: { trip } }) =>
      rentals.some((rental) => rentalTripKey({ rental, trip }) === rentalKey),
    );
}

/** One rental car, with what the Bot finds out about its price, and the others of its search. */
export function CarRentalsStage(props: StageProps<CarRentalsCard | CarRentalDetailCard>) {
  const { card, shownId: firstId } = props;
  const trip = card.kind === 'car_rentals' ? card.search.trip : card.trip;
  const first =
    card.kind === 'car_rentals'
      ? (card.rentals.find(({ id }) => id === firstId) ?? card.rentals[0]!)
      : card.rental;
  const search = useEntriesSelector(rentalTripKey({ rental: first, trip }), searchWith);
  const rentals = card.kind === 'car_rentals' ? card.rentals : (search?.rentals ?? []);
  const [shownId, show] = useState(first.id);
  const shown = rentals.find(({ id }) => id === shownId) ?? first;
  return (
    <RentalStage
      key={shown.id}
      {...props}
      rental={shown}
      trip={trip}
      others={rentals.filter(({ id }) => id !== shown.id)}
      onOpenRental={show}
      goBack={shown.id === first.id ? undefined : () => show(first.id)}
    />
  );
}

interface RentalStageProps extends Pick<StageProps<unknown>, 'at' | 'onClose'> {
  rental: CarRental;
  trip: CarTrip;
  others: readonly CarRental[];
  onOpenRental(id: string): void;
  goBack: (() => void) | undefined;
}

function RentalStage({ at, rental: given, trip, others, onOpenRental, goBack, onClose }: RentalStageProps) {
  const texts = useTexts();
  const { say } = texts;
  const carTexts = carRentalTexts(texts);
  const heading = useRef<HTMLHeadingElement>(null);
  useReadingFocus(heading);
  const detail = useTravelDetail({
    at,
    family: 'car_rentals',
    area: 'car-rental-detail-ask',
    itemKey: rentalTripKey({ rental: given, trip }),
    newestIn: newestRentalDetail,
    request: rentalDetailRequest(given, trip, texts),
    asksAtOnce: true,
  });
  const rental = detail.card?.rental ?? given;
  const { vehicle, company, pickUp } = rental;
  const name = carTexts.nameOf(vehicle);
  return (
    <CardStage
      title={name}
      subtitle={joinWithDots(bidiIsolated(company.name), carTexts.datesOf(trip), carTexts.daysOf(trip))}
      arrow={{ label: say(goBack ? text.backToFirst : text.back), goBack }}
      onBack={goBack}
      onClose={onClose}
    >
      <div className="tamb-car-stage">
        <div className="tamb-car-stage__columns">
          <div className="tamb-stage-sections">
            <div className="tamb-car-stage__photo">
              <CardPicture url={vehicle.photo} alt={name} icon="car" size="fill" />
            </div>
            <header>
              <Text as="h2" ref={heading} tabIndex={-1} size="display" weight="semibold" dir="auto">
                {name}
              </Text>
              <KitText as="p" color="secondary">
                {joinWithDots(
                  vehicle.model && carTexts.classOf(vehicle),
                  carTexts.featuresOf(vehicle),
                  !!vehicle.bags && say(carText.bags, { bags: vehicle.bags }),
                )}
              </KitText>
            </header>
            {detail.card && <IncludedSection rental={detail.card.rental} />}
            {detail.card && <ConditionsSection rental={detail.card.rental} />}
          </div>
          <div className="tamb-stage-sections">
            <PriceSection rental={rental} detail={detail} />
            <div className="tamb-kit-card">
              <TravelFacts
                facts={[
                  {
                    id: 'pick-up',
                    label: say(carText.pickUp),
                    value: joinWithDots(say(pickUpText[pickUp.kind]), pickUp.address),
                  },
                  { id: 'mileage', label: say(carText.mileage), value: carTexts.mileageOf(rental) },
                  {
                    id: 'cancellation',
                    label: say(carText.cancellation),
                    value: cancellationText(rental, texts),
                  },
                ]}
              />
            </div>
            {detail.card && <ExtrasSection extras={detail.card.extras} />}
          </div>
        </div>
        <OtherCars others={others} onOpenRental={onOpenRental} />
      </div>
    </CardStage>
  );
}

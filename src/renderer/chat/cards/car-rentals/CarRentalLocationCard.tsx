import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { CardFrame, CardHeader } from '../kit/CardFrame.tsx';
import { ProviderCredit } from '../map/credits.tsx';
import { RatingBadge } from '../places/placeParts.tsx';
import { CounterDetails } from './CounterDetails.tsx';
import { text } from './messages.ts';

export default function CarRentalLocationCard({
  card: { location, provider },
}: ResultCardProps<'car_rental_location'>) {
  const say = useTranslate();
  return (
    <CardFrame label={location.name}>
      <CardHeader
        title={location.name}
        subtitle={location.address ?? say(text.counter)}
        trailing={<RatingBadge rating={location.rating} />}
      />
      <CounterDetails counter={location}>
        <span className="tamb-travel-credit">
          <ProviderCredit provider={provider} />
        </span>
      </CounterDetails>
    </CardFrame>
  );
}

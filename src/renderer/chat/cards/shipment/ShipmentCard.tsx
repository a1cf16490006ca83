import type { CSSProperties } from 'react';
import type { ShipmentCard as Card, ShipmentStage } from '../../../../card-formats/shipments/shipment.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { Message } from '../../../platform/messages/Message.tsx';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts, useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { arrivalDayMsOf, STAGE_FACTS, trackingOf } from './shipmentFacts.ts';
import { CardFooter, CardFrame, CardHeader, CardSection } from '../kit/CardFrame.tsx';
import { CardLinkButton } from '../kit/CardLinkButton.tsx';
import { type CardStatus, CardStatusBadge } from '../kit/CardParts.tsx';
import { ItemThumbnails, ShipmentItemsLine } from './items.tsx';
import { CarrierMark, MerchantLogo, ShipmentDestinationMark, UnknownCarrierMark } from './marks.tsx';
import { text } from './messages.ts';
import './shipment.css';

const STATUS_KINDS: Partial<Record<ShipmentStage, CardStatus['kind']>> = {
  out_for_delivery: 'success',
  delivered: 'success',
  delayed: 'warning',
  cancelled: 'danger',
};

export default function ShipmentCard({ card, isSuperseded }: ResultCardProps<'shipment'>) {
  const say = useTranslate();
  const { merchant, stage, items } = card;
  const status = { kind: (!isSuperseded && STATUS_KINDS[stage]) || 'muted', label: say(text[stage]) };
  return (
    <CardFrame
      className="tamb-shipment"
      label={say(text.label, { merchant: merchant.name })}
      data-shipment-stage={stage}
    >
      <CardHeader
        leading={<MerchantLogo merchant={merchant} />}
        title={merchant.name}
        subtitle={<ShipmentOrderLine card={card} />}
        meta={isSuperseded && say(text.updatedBelow)}
        trailing={<CardStatusBadge status={status} />}
      />
      {!isSuperseded && (
        <>
          <ShipmentProgress card={card} />
          <CardSection>
            <div className="tamb-shipment__items">
              <ItemThumbnails items={items} />
              <ShipmentItemsLine items={items} />
            </div>
          </CardSection>
          <TrackPackageLink card={card} />
        </>
      )}
    </CardFrame>
  );
}

const ShipmentOrderLine = ({ card }: { card: Card }) => (
  <KitText level="label" numeric>
    <Message
      id={text.order}
      values={{ orderNumber: card.orderNumber }}
      components={{ 0: <bdi dir="ltr" /> }}
    />
  </KitText>
);

function TrackPackageLink({ card }: { card: Card }) {
  const say = useTranslate();
  const tracking = trackingOf(card);
  if (!tracking) return null;
  return (
    <CardFooter>
      <CardLinkButton url={tracking.url}>
        {tracking.carrier ? say(text.trackOn, { carrier: tracking.carrier }) : say(text.track)}
      </CardLinkButton>
    </CardFooter>
  );
}

function ShipmentArrivingLine({ card }: { card: Card }) {
  const { say, locale } = useTexts();
  const { arrival } = STAGE_FACTS[card.stage];
  const dayMs = arrivalDayMsOf(card);
  if (!arrival || dayMs === null) return null;
  const date = dateText(dayMs, 'weekdayAndDay', locale, 'UTC');
  return (
    <KitText weight="medium" data-arrival={arrival}>
      {say(text[arrival], { date })}
    </KitText>
  );
}

function ShipmentProgress({ card }: { card: Card }) {
  const { progress } = STAGE_FACTS[card.stage];
  const dayMs = arrivalDayMsOf(card);
  const hasNews = dayMs !== null || Boolean(card.status);
  if (!hasNews && progress === null) return null;
  return (
    <CardSection>
      {hasNews && (
        <div className="tamb-shipment__news">
          <ShipmentArrivingLine card={card} />
          <KitText color="secondary" title={card.status} truncate>
            <bdi>{card.status}</bdi>
          </KitText>
        </div>
      )}
      {progress !== null && (
        <div className="tamb-shipment__route" style={{ '--progress': progress } as CSSProperties} aria-hidden>
          <i data-part="behind" />
          {progress < 1 &&
            (card.tracking?.site ? <CarrierMark site={card.tracking.site} /> : <UnknownCarrierMark />)}
          {progress < 1 && <i data-part="ahead" />}
          <ShipmentDestinationMark />
        </div>
      )}
    </CardSection>
  );
}

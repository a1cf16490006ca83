import { sampleCards } from '../../../../card-formats/samples/sampleCards.ts';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { FlightLegRow } from '../flights/FlightSummaryCard.tsx';
import { SwapOnChange } from '../weather/SwapOnChange.tsx';
import { type CardAction, CardActionRow, CardPlainAction } from './CardActions.tsx';
import { CardDetailDisclosure } from './CardDetail.tsx';
import { CardFrame, CardHeader } from './CardFrame.tsx';
import { CardStatusBadge } from './CardParts.tsx';
import { CardRows } from './CardRows.tsx';

const act = () => {};
const actions: CardAction[] = [
  { label: 'Allow', variant: 'primary', onClick: act },
  { label: 'Only once', onClick: act, tooltip: 'Asks again next time' },
  { label: 'Deny', variant: 'ghost', onClick: act },
];
const states: CardAction[] = [
  { label: 'Sending', variant: 'primary', pending: true, onClick: act },
  { label: 'Not now', disabled: true, onClick: act, tooltip: 'It has been answered' },
];

const journeys = sampleCards.flights.offers.slice(0, 1).flatMap((offer) => offer.journeys);

const section: GallerySection = {
  group: 'App kit',
  title: 'Parts of cards',
  Content: () => (
    <Rows>
      <Row label="Actions">
        <CardFrame label="Actions">
          <CardHeader title="Look up the trains" trailing={<CardStatusBadge status={waiting} />} />
          <CardActionRow actions={actions} leading={<KitText color="tertiary">Asked just now</KitText>} />
          <CardActionRow actions={actions} isCautious />
          <CardActionRow actions={actions} layout="split" />
          <CardActionRow actions={states} />
        </CardFrame>
      </Row>
      <Row label="One action">
        <CardPlainAction action={{ label: 'Open', leadingIcon: 'link-external', onClick: act }} size="sm" />
      </Row>
      <Row label="Details">
        <CardDetailDisclosure detail={{ text: 'npm run check\nnpm test' }} />
        <CardDetailDisclosure label="Why" detail={{ kind: 'content', content: 'The Bot asked for it.' }} />
      </Row>
      <Row label="Leg of a flight">
        <CardFrame label="Leg of a flight">
          <CardRows>
            {journeys.map((journey, index) => (
              <FlightLegRow key={index} {...{ journey, index }} price="€149.00" description="Bag included" />
            ))}
          </CardRows>
        </CardFrame>
      </Row>
      <Row label="Swap within a line">
        <KitText>
          Now <SwapOnChange swapKey="sunny">sunny</SwapOnChange>
        </KitText>
      </Row>
    </Rows>
  ),
};

const waiting = { kind: 'warning', label: 'Waiting' } as const;

export default section;

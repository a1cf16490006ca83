import { useState } from 'react';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { Button } from '../Button.tsx';
import { KitStage } from '../galleryStage.tsx';
import { Text } from '../Text.tsx';
import { NumberFlow, NumberFlowGroup } from './NumberFlow.tsx';

const amounts = [25, 100, 999, 1000, 7.5];

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Rolling numbers',
  Content: () => (
    <KitStage>
      <Amounts />
    </KitStage>
  ),
};
export default section;

function Amounts() {
  const [amount, setAmount] = useState(25);
  return (
    <Rows>
      <Row label="amount">
        <Text size="title1" weight="medium">
          <NumberFlow value={amount} locales="en" format={{ style: 'currency', currency: 'USD' }} />
        </Text>
      </Row>
      <Row label="German">
        <Text size="title4">
          <NumberFlow value={amount} locales="de" format={{ style: 'currency', currency: 'EUR' }} />
        </Text>
      </Row>
      <Row label="together">
        <NumberFlowGroup trend={1}>
          <Text size="title4">
            <NumberFlow value={amount} locales="en" /> of 1000,{' '}
            <NumberFlow value={1000 - amount} locales="en" /> left
          </Text>
        </NumberFlowGroup>
      </Row>
      <Row label="change">
        {amounts.map((one) => (
          <Button key={one} size="sm" aria-pressed={one === amount} onClick={() => setAmount(one)}>
            {one}
          </Button>
        ))}
      </Row>
    </Rows>
  );
}

import { Fragment, type ReactNode } from 'react';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { CardSection } from '../kit/CardFrame.tsx';
import './results.css';

export interface TravelFact {
  id: string;
  label: string;
  value: ReactNode;
}

/** Terms and their values, each cut at the end of its line. */
export const TravelFacts = ({ facts }: { facts: readonly TravelFact[] }) => (
  <CardSection>
    <dl className="tamb-travel-facts">
      {facts.map(({ id, label, value }) => (
        <Fragment key={id}>
          <KitText as="dt" level="body2" color="tertiary" truncate>
            {label}
          </KitText>
          <KitText as="dd" level="body2" truncate title={typeof value === 'string' ? value : undefined}>
            {value}
          </KitText>
        </Fragment>
      ))}
    </dl>
  </CardSection>
);

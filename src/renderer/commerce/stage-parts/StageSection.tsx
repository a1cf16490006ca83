import { type ComponentPropsWithRef, type ReactNode, useId } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import './stageParts.css';

export interface StageSectionProps extends ComponentPropsWithRef<'section'> {
  heading: string;
  /** Stands at the end of the heading's line. */
  aside?: ReactNode;
}

/** A titled part of a product's, hotel's or car's stage. */
export function StageSection({ heading, aside, children, ...attributes }: StageSectionProps) {
  const headingId = useId();
  return (
    <section {...attributes} className="tamb-stage-section" aria-labelledby={headingId}>
      <div className="tamb-stage-section__head">
        <KitText as="h3" id={headingId} level="heading3">
          {heading}
        </KitText>
        {aside}
      </div>
      {children}
    </section>
  );
}

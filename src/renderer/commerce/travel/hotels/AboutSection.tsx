import type { Hotel } from '../../../../card-formats/hotels/hotels.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { StageSection } from '../../stage-parts/StageSection.tsx';
import { text } from './messages.ts';

const BLANK_LINES = /\n\s*\n/;

export function AboutSection({ hotel: { description = '' } }: { hotel: Hotel }) {
  const say = useTranslate();
  const paragraphs = description.split(BLANK_LINES).flatMap((part) => part.trim() || []);
  if (paragraphs.length === 0) return null;
  return (
    <StageSection heading={say(text.about)} data-hotel-section="about">
      {paragraphs.map((paragraph, index) => (
        <KitText key={index} as="p" color="secondary" dir="auto">
          {paragraph}
        </KitText>
      ))}
    </StageSection>
  );
}

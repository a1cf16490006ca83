import { localizeTrailingCards } from '../../../../../card-formats/cardSummaries.ts';
import type { EntryOfKind } from '../../../../../card-formats/transcriptEntry.ts';
import { isUnknownRecord } from '../../../../../foundation/validate/records.ts';
import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../../platform/messages/useTranslate.ts';
import type { CardViewProps } from '../../../entry-views/pieces/cardRoutes.tsx';

export default function Notice({ entry: { text, copy } }: CardViewProps<EntryOfKind<'notice'>>) {
  const texts = useTexts();
  return (
    <KitText as="p" className="tamb-notice" level="label" color="tertiary" dir="auto">
      {localizeTrailingCards(text, isUnknownRecord(copy) ? copy : undefined, texts)}
    </KitText>
  );
}

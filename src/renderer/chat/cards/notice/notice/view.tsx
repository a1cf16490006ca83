import type { EntryOfKind } from '../../../../../card-formats/transcriptEntry.ts';
import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import type { CardViewProps } from '../../../entry-views/pieces/cardRoutes.tsx';

export default function Notice({ entry }: CardViewProps<EntryOfKind<'notice'>>) {
  return (
    <KitText as="p" className="tamb-notice" level="label" color="tertiary" dir="auto">
      {entry.text}
    </KitText>
  );
}

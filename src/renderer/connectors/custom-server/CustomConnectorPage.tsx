import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

export interface CustomConnectorPageProps {
  /** None of them can be taken again. */
  existingServerNames: readonly string[];
  onCreated(): void;
  onDone(): void;
  /** Where the form's buttons go. `null`: it is still being mounted; left out: the page has a bar of its own. */
  pinnedActionsHost?: HTMLElement | null;
}

/** Adds a server of the user's own. */
export function CustomConnectorPage(_: CustomConnectorPageProps) {
  const say = useTranslate();
  return (
    <KitText as="h1" level="heading2" data-detail-hero-title>
      {say(text.title)}
    </KitText>
  );
}

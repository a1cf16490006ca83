import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const TEMPLATES_PAGE = `${outsideAddresses.website}/orvo-bot/templates`;
const PLAIN_INK = { ink: 'var(--mivren-text-primary)', cutout: true };

export function BotTemplatesLink() {
  const say = useTranslate();
  const openLink = useLinkOpener();
  return (
    <Button
      variant="ghost"
      size="md"
      data-bot-templates-link=""
      leadingIcon={<BotMascot body="blob" appearance={PLAIN_INK} size={18} isStatic />}
      trailingIcon="arrow-right-up"
      onClick={() => openLink(TEMPLATES_PAGE)}
    >
      {say(text.templatesLink)}
    </Button>
  );
}

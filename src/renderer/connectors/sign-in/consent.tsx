import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import type { AlertRequest } from '../../client/notices/alert.ts';
import type { ConnectorConsentCard } from '../../client/notices/alertCards.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { knownConnectorIcon } from '../../platform/brand-icons/knownConnectorIcon.ts';
import { translate } from '../../platform/messages/activeCatalog.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import { ConnectorPlatformGlyph } from '../card/ConnectorPlatformGlyph.tsx';
import './consent.css';
import { text } from './messages.ts';

const ICON_PX = 44;
const GLYPH_PX = 32;

/** Asks before the user signs in for somebody else's Bot, which will act in their name. */
export const connectorConsentRequest = (
  { name, logoUrl, mivrenScmProvider }: McpServerSummary,
  botId: string,
  displayName = name,
): AlertRequest => ({
  kind: 'confirm',
  title: translate(text.consentTitle, { displayName }),
  description: translate(text.consentDescription),
  card: {
    kind: 'connector-consent',
    connectorName: name,
    botId,
    iconUrl: logoUrl,
    platform: mivrenScmProvider,
  },
  confirmLabel: translate(text.continue),
  declineWhenBusy: true,
  initialFocus: 'surface',
  closeOnOutsidePress: false,
  size: 'md',
});

export const ConsentCardMedia = ({ card }: { card: ConnectorConsentCard }) =>
  card.platform && !knownConnectorIcon(card.connectorName)?.iconId ? (
    <span aria-hidden>
      <ConnectorPlatformGlyph platform={card.platform} size={GLYPH_PX} />
    </span>
  ) : (
    <ConnectorIcon name={card.connectorName} iconId={card.iconId} iconUrl={card.iconUrl} size={ICON_PX} />
  );

interface ConsentItem {
  icon: IconName;
  title: string;
  detail: string;
}

const ConsentCardItem = ({ item: { icon, title, detail }, index }: { item: ConsentItem; index: number }) => (
  <li className="tamb-connector-consent__item" data-follows={index > 0 || undefined}>
    <Icon name={icon} size="md" />
    <div>
      <KitText as="p" level="body1">
        {title}
      </KitText>
      <KitText as="p" level="body2" color="secondary">
        {detail}
      </KitText>
    </div>
  </li>
);

/** What the user agrees to. */
export function ConsentCardItems() {
  const say = useTranslate();
  const items: ConsentItem[] = [
    { icon: 'person', title: say(text.consentActs), detail: say(text.consentActsDetail) },
    { icon: 'key', title: say(text.consentPassword), detail: say(text.consentPasswordDetail) },
    { icon: 'plug', title: say(text.consentEnds), detail: say(text.consentEndsDetail) },
  ];
  return (
    <ul className="tamb-connector-consent">
      {items.map((item, index) => (
        <ConsentCardItem key={item.title} {...{ item, index }} />
      ))}
    </ul>
  );
}

import type { OrderFlight } from '../../../card-formats/orders/orderLines.ts';
import { orderFlightSiteLinkOf } from '../../chat/cards/flights/booking/airlineSites.ts';
import { CardSection } from '../../chat/cards/kit/CardFrame.tsx';
import { useLinkOpener } from '../../client/links/linkOpener.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** For flights that the Bot could not pay for. */
export function FlightPayFallback({ flights }: { flights: readonly OrderFlight[] }) {
  const say = useTranslate();
  const { reports } = useClient();
  const open = useLinkOpener();
  const link = orderFlightSiteLinkOf(flights);

  function openSite(url: string) {
    reports.reportFlightBookOnClick({
      surface: 'order_card',
      link: 'airline_site',
      checkout: 'not_requested',
    });
    open(url);
  }

  return (
    <CardSection data-flight-pay-fallback>
      {link ? (
        <div>
          <Button data-flight-book-on-link trailingIcon="arrow-right-up" onClick={() => openSite(link.url)}>
            {say(text.bookOn, { site: link.site })}
          </Button>
        </div>
      ) : (
        <KitText as="p" color="secondary">
          {say(text.bookWithAirline)}
        </KitText>
      )}
    </CardSection>
  );
}

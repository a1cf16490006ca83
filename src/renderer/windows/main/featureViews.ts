import { CardPlaceholder } from '../../chat/cards/message/CardSlot.tsx';
import type { FeatureViews } from '../../chat/featureViews.ts';
import { lazyComponent, lazyModule } from '../../platform/lazyModule.tsx';

export const featureViews: FeatureViews = {
  BotLinkCard: lazyModule(() => import('../../bots/team-bot/BotLinkCard.tsx')).component(
    (module) => module.BotLinkCard,
  ),
  TeamBotChip: lazyModule(() => import('../../bots/team-bot/chips.tsx')).component(
    (module) => module.TeamBotChip,
  ),
  Receipt: lazyComponent(() => import('../../commerce/orders/OrderOutcomeCard.tsx'), 'receipt').component(
    (module) => module.OrderOutcomeCard,
    CardPlaceholder,
  ),
  PageInMessage: lazyComponent(() => import('../../pages/inline/PageCardInMessage.tsx'), 'page').component(
    (module) => module.PageInMessage,
    CardPlaceholder,
  ),
  PlacesStage: lazyModule(() => import('../../commerce/travel/places/PlacesStage.tsx')).component(
    (module) => module.PlacesStage,
  ),
  ShoppingStage: lazyModule(() => import('../../commerce/shopping/ShoppingStage.tsx')).component(
    (module) => module.ShoppingStage,
  ),
  CartStage: lazyModule(() => import('../../commerce/cart/CartStage.tsx')).component(
    (module) => module.CartStage,
  ),
  HotelStage: lazyModule(() => import('../../commerce/travel/hotels/HotelStage.tsx')).component(
    (module) => module.HotelStage,
  ),
  CarRentalsStage: lazyModule(() => import('../../commerce/travel/cars/CarRentalsStage.tsx')).component(
    (module) => module.CarRentalsStage,
  ),
  CarRentalLocationsStage: lazyModule(
    () => import('../../commerce/travel/cars/CarRentalLocationsStage.tsx'),
  ).component((module) => module.CarRentalLocationsStage),
  AppProposals: lazyModule(() => import('../../app-publishing/AppProposals.tsx')).component(
    (module) => module.AppProposals,
  ),
  FileStage: lazyModule(() => import('../../file-viewers/FileStage.tsx')).component(
    (module) => module.FileStage,
  ),
  CallButton: lazyModule(() => import('../../voice/call/CallButton.tsx')).component(
    (module) => module.CallButton,
  ),
  CallPopover: lazyModule(() => import('../../voice/call/CallPopover.tsx')).component(
    (module) => module.CallPopover,
  ),
  UsageWarning: lazyModule(() => import('../../usage/warning/UsageWarningBanner.tsx')).component(
    (module) => module.UsageWarningBanner,
  ),
  CreditsNotice: lazyModule(() => import('../../billing/CreditsNotice.tsx')).component(
    (module) => module.CreditsNotice,
  ),
};

import { type ComponentType, createContext } from 'react';
import type { CarRentalLocationsCard } from '../../card-formats/car-rentals/carRentalLocations.ts';
import type { CarRentalDetailCard, CarRentalsCard } from '../../card-formats/car-rentals/carRentals.ts';
import type { HotelDetailCard, HotelsCard } from '../../card-formats/hotels/hotels.ts';
import type { PlacesCard } from '../../card-formats/places/places.ts';
import type { ShoppingCard } from '../../card-formats/shopping/shopping.ts';
import type { SendMessageEntry } from '../../card-formats/transcriptEntry.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import type { FileTarget } from '../client/shellActions.ts';
import { useRequiredContext } from '../platform/ui-kit/state/requiredContext.ts';
import type { CardPosition } from './cards/cardKind.ts';
import type { Receipt } from './cards/order-outcomes/receipts.ts';
import type { PageOfRun } from './rows/textRuns.ts';

export interface StageProps<Card> {
  card: Card;
  at: CardPosition;
  /** The card's item to show first. */
  shownId?: string | undefined;
  onClose(): void;
}

export interface CartStageProps {
  agentId: string;
  /** Called once the Bot has been asked for something, which it answers in the conversation. */
  onAsked?: (() => void) | undefined;
  onClose(): void;
}

export interface PageInMessageProps {
  entry: SendMessageEntry;
  page: PageOfRun;
  /** A later message shows the page again. */
  isSuperseded: boolean;
}

/** Views that the chat draws but can't import, since features lie above it. `windows/` supplies them, each loaded on use. */
export interface FeatureViews {
  BotLinkCard: ComponentType<{ botId: string }>;
  TeamBotChip: ComponentType<{ bot: AgentRow }>;
  Receipt: ComponentType<{ receipt: Receipt }>;
  PageInMessage: ComponentType<PageInMessageProps>;
  PlacesStage: ComponentType<StageProps<PlacesCard>>;
  /** Shows all products when no item is given. */
  ShoppingStage: ComponentType<StageProps<ShoppingCard>>;
  CartStage: ComponentType<CartStageProps>;
  HotelStage: ComponentType<StageProps<HotelsCard | HotelDetailCard>>;
  CarRentalsStage: ComponentType<StageProps<CarRentalsCard | CarRentalDetailCard>>;
  CarRentalLocationsStage: ComponentType<StageProps<CarRentalLocationsCard>>;
  /** The apps that a coding run proposes to publish. Draws nothing when there are none. */
  AppProposals: ComponentType<{ bcId: string }>;
  FileStage: ComponentType<{ target: FileTarget; onClose(): void }>;
  /** Calls the Bot, or leads to an ongoing call with another. */
  CallButton: ComponentType<{ agentId: string; name: string }>;
  /** The window's call. */
  CallPopover: ComponentType<{ focusPrompt(): void }>;
  /** Draws nothing until the week's usage runs low. `onGone`: the pressed button is gone, and the focus with it. */
  UsageWarning: ComponentType<{ onGone(): void }>;
  /** News of credits, such as the outcome of a purchase. */
  CreditsNotice: ComponentType<{ onGone(): void }>;
}

export const FeatureViewsContext = createContext<FeatureViews | null>(null);

export const useFeatureViews = (): FeatureViews =>
  useRequiredContext(FeatureViewsContext, 'A card', 'FeatureViewsContext');

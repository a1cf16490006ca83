import { type ComponentType, createContext } from 'react';
import type { PurchasePayment } from '../../card-formats/orders/payment.ts';
import type { PlacesCard } from '../../card-formats/places/places.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import type { FileTarget } from '../client/shellActions.ts';
import { useRequiredContext } from '../platform/ui-kit/state/requiredContext.ts';
import type { CardPosition } from './cards/cardKind.ts';
import type { Receipt } from './cards/receipts/receipts.ts';

export interface StageProps<Card> {
  card: Card;
  at: CardPosition;
  /** The item of the card to begin with. */
  shownId?: string | undefined;
  onClose(): void;
}

/** Views that the chat draws but can't import, since features lie above it. `windows/` supplies them, each loaded on use. */
export interface FeatureViews {
  BotLinkCard: ComponentType<{ botId: string }>;
  TeamBotChip: ComponentType<{ bot: AgentRow }>;
  Receipt: ComponentType<{ receipt: Receipt }>;
  PlacesStage: ComponentType<StageProps<PlacesCard>>;
  PaymentMethod: ComponentType<{ payment: PurchasePayment }>;
  /** The apps that a coding run proposes to publish. Nothing when there are none. */
  AppProposals: ComponentType<{ bcId: string }>;
  FileStage: ComponentType<{ target: FileTarget; onClose(): void }>;
}

export const FeatureViewsContext = createContext<FeatureViews | null>(null);

export const useFeatureViews = (): FeatureViews =>
  useRequiredContext(FeatureViewsContext, 'A card', 'FeatureViewsContext');

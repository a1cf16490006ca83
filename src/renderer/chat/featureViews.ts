import { type ComponentType, createContext } from 'react';
import type { PurchasePayment } from '../../card-formats/orders/payment.ts';
import { useRequiredContext } from '../platform/ui-kit/state/requiredContext.ts';
import type { Receipt } from './cards/receipts/receipts.ts';

/** Views that the chat draws but can't import, since features lie above it. `windows/` supplies them, each loaded on use. */
export interface FeatureViews {
  Receipt: ComponentType<{ receipt: Receipt }>;
  PaymentMethod: ComponentType<{ payment: PurchasePayment }>;
}

export const FeatureViewsContext = createContext<FeatureViews | null>(null);

export const useFeatureViews = (): FeatureViews =>
  useRequiredContext(FeatureViewsContext, 'A card', 'FeatureViewsContext');

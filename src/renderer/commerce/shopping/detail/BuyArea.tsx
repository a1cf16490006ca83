import { type ReactNode, useId } from 'react';
import type { ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import { OfferHost } from '../../../chat/cards/products/StoreParts.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { text } from './messages.ts';

interface BuyAreaProps {
  /** False when the choice can't be had: then the Bot can keep an eye on it. */
  canBuy: boolean;
  storeOffer: ShoppingOffer | null;
  cartControl: ReactNode;
  onBuy: (() => void) | null;
  onNotify: (() => void) | null;
  onOpenStorePage(url: string): void;
}

export function BuyArea({ canBuy, storeOffer, cartControl, onBuy, onNotify, onOpenStorePage }: BuyAreaProps) {
  const say = useTranslate();
  const hostId = useId();
  const main = (label: string, act: (() => void) | null) => (
    <Button variant="primary" size="lg" disabled={!act} onClick={() => act?.()}>
      {label}
    </Button>
  );
  return (
    <div className="tamb-buy-area">
      {canBuy && cartControl}
      {canBuy ? main(say(text.buyNow), onBuy) : main(say(text.notify), onNotify)}
      {storeOffer && (
        <span className="tamb-buy-area__store">
          <Button
            variant="ghost"
            size="lg"
            trailingIcon="link-external"
            aria-describedby={hostId}
            onClick={() => onOpenStorePage(storeOffer.url)}
          >
            <bdi>{storeOffer.seller}</bdi>
          </Button>
          <OfferHost id={hostId} offer={storeOffer} />
        </span>
      )}
    </div>
  );
}

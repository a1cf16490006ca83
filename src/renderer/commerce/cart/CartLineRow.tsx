import { useRef } from 'react';
import { formatMoneyText } from '../../../card-formats/money/moneyText.ts';
import { CART_QUANTITY_MAX, type CartLine } from '../../../contracts/host/cartItem.ts';
import type { CardAsk } from '../../chat/cards/actions/askAgent.ts';
import { ProductPhoto } from '../../chat/cards/products/ProductImage.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './cartStage.css';
import { text } from './messages.ts';
import { QuantityStepper } from './QuantityStepper.tsx';
import { useLineDetails } from './useLineDetails.tsx';

interface CartLineRowProps {
  agentId: string;
  line: CartLine;
  /** While it is being bought, its number stays. */
  isHeld: boolean;
  ask: CardAsk | null;
  onSetQuantity(quantity: number): void;
}

/**
 * Gives the focus to the next row, or the one before, since this one is about to go. The row itself gets it, since a
 * key that is still held would press a button.
 */
function leave(row: HTMLElement): void {
  const rows = [...document.querySelectorAll<HTMLElement>('.tamb-cart-line')];
  const at = rows.indexOf(row);
  (rows[at + 1] ?? rows[at - 1])?.focus();
}

export function CartLineRow({ agentId, line, isHeld, ask, onSetQuantity }: CartLineRowProps) {
  const { say, locale } = useTexts();
  const { item, quantity, isSoldOut, checkout } = line;
  const { title, imageUrl, variantLabel, priceAmountCents, priceCurrency } = item;
  const details = useLineDetails(agentId, item, ask);
  const row = useRef<HTMLLIElement>(null);
  const setQuantity = (next: number) => {
    if (next === 0 && row.current) leave(row.current);
    onSetQuantity(next);
  };
  const price = formatMoneyText({ minor: priceAmountCents * quantity, currency: priceCurrency }, locale);
  const face = (
    <>
      <span className="tamb-cart-line__photo">
        <ProductPhoto image={imageUrl ? { url: imageUrl, alt: '' } : undefined} />
      </span>
      <span className="tamb-cart-line__text">
        <KitText weight="medium" truncate>
          <bdi>{title}</bdi>
        </KitText>
        {variantLabel && (
          <KitText level="label" color="tertiary" truncate>
            <bdi>{variantLabel}</bdi>
          </KitText>
        )}
      </span>
    </>
  );
  return (
    <li ref={row} tabIndex={-1} className="tamb-cart-line" data-sold-out={isSoldOut}>
      {details ? (
        <button type="button" onClick={({ currentTarget }) => details.open(currentTarget)}>
          {face}
        </button>
      ) : (
        <div>{face}</div>
      )}
      <KitText className="tamb-cart-line__price" weight="medium" numeric>
        {price}
      </KitText>
      <div className="tamb-cart-line__foot">
        {isSoldOut ? (
          <>
            <KitText className="tamb-cart-line__state" color="secondary">
              <Icon name="exclamation-circle" aria-hidden />
              {say(text.soldOut)}
            </KitText>
            <Button
              variant="ghost"
              size="sm"
              aria-label={say(text.removeNamed, { title })}
              onClick={() => setQuantity(0)}
            >
              {say(text.remove)}
            </Button>
          </>
        ) : (
          <QuantityStepper
            quantity={quantity}
            max={CART_QUANTITY_MAX}
            isDisabled={isHeld}
            labels={{
              group: say(text.quantityOf, { title }),
              remove: say(text.remove),
              decrease: say(text.oneLess),
              increase: say(text.oneMore),
            }}
            onChange={setQuantity}
          />
        )}
        {checkout && (
          <KitText level="label" color={checkout.status === 'failed' ? 'red' : 'secondary'} role="status">
            {say(text[checkout.status])}
          </KitText>
        )}
      </div>
      {details?.stage}
    </li>
  );
}

import { type ReactNode, useEffect, useEffectEvent, useMemo, useRef } from 'react';
import type { Product, ShoppingOffer } from '../../../../card-formats/shopping/product.ts';
import type { CardAsk } from '../../../chat/cards/actions/askAgent.ts';
import { CartControl } from '../../../chat/cards/cart/CartControl.tsx';
import { ProductPrice, RatingStars, StoreName } from '../../../chat/cards/products/ProductParts.tsx';
import { useShoppingProductLookup } from '../../../chat/cards/shopping/lookups.ts';
import { buyRequestText, firstSelectionOf, variantOf } from '../../../chat/cards/shopping/purchase.ts';
import { productImagesFor, type SelectedOptions } from '../../../chat/cards/shopping/variantImages.ts';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import type { ProductKey } from '../../../client/lookups/productLookups.ts';
import { useClient } from '../../../client/useClient.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useReadingFocus } from '../../../platform/behaviours/useReadingFocus.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Text } from '../../../platform/ui-kit/text/Text.tsx';
import '../../stage-parts/stageParts.css';
import { BuyArea } from './BuyArea.tsx';
import { text } from './messages.ts';
import { OptionPickers } from './OptionPickers.tsx';
import './productDetail.css';
import { ProductMedia } from './ProductMedia.tsx';
import { OtherShopsNote, ProductSections } from './sections.tsx';
import { notifyRequestText, shownPurchaseOf, withShownChoices } from './shownPurchase.ts';

export interface ShoppingProductDetailProps {
  agentId: string;
  product: Product;
  /** What is chosen at first. */
  initialSelection: SelectedOptions;
  /** What the user has picked since. */
  chosen: SelectedOptions | null;
  onChoose(chosen: SelectedOptions): void;
  /** The one that led here. */
  initialOffer: ShoppingOffer;
  /** Where the product stands in the conversation. Without it, nothing can be looked up about it. */
  productKey: ProductKey | null;
  canTryOn: boolean;
  hasCart: boolean;
  /** Null where the viewer may not ask the Bot. Asking closes the stage, since the answer comes in the conversation. */
  ask: CardAsk | null;
  /** Similar products. */
  children?: ReactNode;
}

/** All about one product, and the ways to buy it. */
export function ShoppingProductDetail({
  agentId,
  product: given,
  initialSelection,
  chosen,
  onChoose,
  initialOffer,
  productKey,
  canTryOn,
  hasCart,
  ask,
  children,
}: ShoppingProductDetailProps) {
  const say = useTranslate();
  const { reports } = useClient();
  const openLink = useLinkOpener();
  const heading = useRef<HTMLHeadingElement>(null);
  useReadingFocus(heading);
  const lookup = useShoppingProductLookup(productKey);
  const onOpen = useEffectEvent(lookup.lookUp);
  useEffect(() => onOpen(), []);
  const { found } = lookup;
  const product = useMemo(
    () => (found ? withShownChoices(found, given, initialSelection) : given),
    [found, given, initialSelection],
  );
  const selection = useMemo(
    () => chosen ?? firstSelectionOf(product, initialSelection),
    [chosen, product, initialSelection],
  );
  const { priced, toBuy, storeOffer } = shownPurchaseOf(product, selection, initialOffer);
  const { title, rating, productId } = product;
  const variant = variantOf({ product, selection });
  const otherShops = new Set(variant?.offers.map(({ seller }) => seller));
  if (storeOffer) otherShops.delete(storeOffer.seller);

  return (
    <div className="tamb-product-detail">
      <ProductMedia
        {...{ agentId, title, selection }}
        choice={JSON.stringify(chosen)}
        photos={productImagesFor(product, variant, selection)}
        tryOnKey={
          canTryOn && product.canTryOn && productKey && productId ? { ...productKey, productId } : null
        }
      />
      <div className="tamb-product-detail__text tamb-stage-sections">
        <header>
          {storeOffer && (
            <KitText color="secondary">
              <StoreName size="lg" store={{ name: storeOffer.seller, siteUrl: storeOffer.url }} />
            </KitText>
          )}
          <Text as="h2" ref={heading} tabIndex={-1} size="display" weight="semibold" dir="auto">
            {title}
          </Text>
          <p className="tamb-stage-price">
            <KitText level="heading2" color={priced ? undefined : 'secondary'}>
              {priced ? (
                <ProductPrice product={{ price: priced.offer.price, listPrice: priced.offer.listPrice }} />
              ) : (
                say(text.unpriced)
              )}
            </KitText>
            {rating && (
              <KitText color="tertiary">
                <RatingStars rating={{ score: rating.value, count: rating.count }} />
              </KitText>
            )}
          </p>
          {!toBuy && (
            <KitText as="p" color="secondary">
              {say(text.soldOut)}
            </KitText>
          )}
        </header>
        {product.options && (
          <div className="tamb-product-detail__options">
            <OptionPickers
              {...{ product, selection }}
              onSelect={(name, value) =>
                selection[name] !== value && onChoose({ ...selection, [name]: value })
              }
            />
          </div>
        )}
        <BuyArea
          canBuy={toBuy !== null}
          storeOffer={storeOffer}
          cartControl={hasCart && <CartControl purchase={priced} look="label" size="lg" />}
          onBuy={
            ask &&
            toBuy &&
            (() => {
              reports.reportShoppingCardAction({ action: 'buy_now', surface: 'stage', agentId });
              ask(buyRequestText(toBuy));
            })
          }
          onNotify={ask && (() => ask(notifyRequestText(product, selection, storeOffer)))}
          onOpenStorePage={openLink}
        />
        <OtherShopsNote names={[...otherShops]} />
        <ProductSections product={product} />
        {children}
      </div>
    </div>
  );
}

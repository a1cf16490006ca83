import { type ReactNode, useRef, useState } from 'react';
import type { CardAsk } from '../../chat/cards/actions/askAgent.ts';
import type { CardPosition } from '../../chat/cards/cardKind.ts';
import type { ShoppingPick } from '../../chat/cards/shopping/picks.ts';
import type { SelectedOptions } from '../../chat/cards/shopping/variantImages.ts';
import { CardStage } from '../../chat/stage/CardStage.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ShoppingProductDetail, type ShoppingProductDetailProps } from './detail/ShoppingProductDetail.tsx';
import { text } from './messages.ts';
import { useProductFlight } from './photos/useProductFlight.ts';
import { ProductGallery } from './ProductGallery.tsx';
import { ScrolledView } from './ScrolledView.tsx';
import { SimilarProducts } from './SimilarProducts.tsx';

interface ShownProduct {
  pick: ShoppingPick;
  selection: SelectedOptions;
  /** The product is on the card itself, and not merely similar to one that is. */
  isOfCard: boolean;
}

/** With `focusId` the grid begins at the product that the user comes back from. */
type View = { product: ShownProduct } | { product: null; focusId?: string };

export interface ProductStageProps {
  agentId: string;
  title: string;
  subtitle?: ReactNode;
  picks: readonly ShoppingPick[];
  /** The product to show first. Null for all products. */
  first: { pick: ShoppingPick; selection: SelectedOptions } | null;
  /** The card in the conversation. Without it there is nothing to look up, and nothing similar to be found. */
  at: CardPosition | null;
  canTryOn?: boolean;
  hasCart?: boolean;
  /** Stands in the header. */
  cartButton?: ReactNode;
  backLabel?: string;
  ask: CardAsk | null;
  onClose(): void;
}

/** Products, one at a time. */
export function ProductStage(props: ProductStageProps) {
  const { agentId, title, subtitle, picks, first, at, ask, cartButton, onClose } = props;
  const { canTryOn = false, hasCart = false, backLabel } = props;
  const say = useTranslate();
  const [trail, setTrail] = useState<readonly View[]>([{ product: first && { ...first, isOfCard: true } }]);
  const view = trail.at(-1)!;
  const shownId = view.product?.pick.product.id ?? '';
  /** By product, so that a user who comes back to one finds their choice as they left it. */
  const [choices, setChoices] = useState<ReadonlyMap<string, SelectedOptions>>(new Map());
  const shownView = useRef<HTMLDivElement>(null);
  const flight = useProductFlight(shownView, first?.pick.product.id);
  const open = (pick: ShoppingPick, isOfCard: boolean) => {
    const product = { pick, selection: pick.variant.options, isOfCard };
    const before = view.product ? trail : [{ product: null, focusId: pick.product.id }];
    flight.open(pick.product.id, () => setTrail([...before, { product }]));
  };

  const back = trail.length > 1 ? () => flight.close(shownId, () => setTrail(trail.slice(0, -1))) : undefined;
  const all = () =>
    flight.close(shownId, () =>
      setTrail([{ product: null, ...(view.product && { focusId: view.product.pick.product.id }) }]),
    );
  const leadsToAll = view.product !== null && picks.length > 1 && (!back || trail.at(-2)?.product === null);
  const arrow = leadsToAll
    ? { label: say(text.backToAll), goBack: all }
    : { label: back ? say(text.backToLast) : (backLabel ?? say(text.back)), goBack: back };

  return (
    <CardStage
      {...{ title, subtitle, arrow, onClose }}
      actions={cartButton}
      onBack={back}
      onClosing={() => flight.leave(shownId)}
    >
      <ScrolledView key={shownId} ref={shownView}>
        {view.product ? (
          <OneProduct
            {...{ agentId, canTryOn, hasCart, ask }}
            shown={view.product}
            at={view.product.isOfCard ? at : null}
            chosen={choices.get(shownId) ?? null}
            onChoose={(chosen) => setChoices(new Map(choices).set(shownId, chosen))}
            onOpenSimilar={(pick) => open(pick, false)}
          />
        ) : (
          <ProductGallery
            label={title}
            products={picks.map(({ product }) => product)}
            focusProductId={view.focusId}
            onOpenProduct={({ id }) => {
              const pick = picks.find(({ product }) => product.id === id);
              if (pick) open(pick, true);
            }}
          />
        )}
      </ScrolledView>
    </CardStage>
  );
}

interface OneProductProps
  extends Pick<ProductStageProps, 'agentId' | 'at' | 'ask'>,
    Required<Pick<ProductStageProps, 'canTryOn' | 'hasCart'>>,
    Pick<ShoppingProductDetailProps, 'chosen' | 'onChoose'> {
  shown: ShownProduct;
  onOpenSimilar(pick: ShoppingPick): void;
}

function OneProduct({ shown: { pick, selection }, at, onOpenSimilar, ...detail }: OneProductProps) {
  const productKey = at && { ...at, productIndex: pick.index };
  return (
    <ShoppingProductDetail
      {...detail}
      product={pick.source}
      initialSelection={selection}
      initialOffer={pick.offer}
      productKey={productKey}
    >
      <SimilarProducts
        alternatives={pick.source.alternatives}
        productId={pick.product.id}
        productKey={productKey}
        onOpenPick={onOpenSimilar}
      />
    </ShoppingProductDetail>
  );
}

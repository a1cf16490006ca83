import { useMemo } from 'react';
import type { ShoppingCard as Card } from '../../../../card-formats/shopping/shopping.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useFeatureViews } from '../../featureViews.ts';
import { useCardStage } from '../../stage/useCardStage.tsx';
import { CardFollowUpRow } from '../actions/CardFollowUpBar.tsx';
import { cleanRequestText } from '../actions/requestText.ts';
import { useCardAsk } from '../actions/useAskAgent.ts';
import type { ResultCardProps } from '../cardKind.ts';
import { CartControl } from '../cart/CartControl.tsx';
import { isOutOfStock, type ProductView, shoppingLayoutOf } from './shoppingFacts.ts';
import { CardFrame, CardHeader } from '../kit/CardFrame.tsx';
import { CardRows } from '../kit/CardRows.tsx';
import { ProductCarousel, ProductHeroCard, ProductRow } from '../products/ProductCards.tsx';
import { text } from './messages.ts';
import { picksOf, type ShoppingPick } from './picks.ts';
import { buyRequestText } from './purchase.ts';
import './shopping.css';

type Ask = (action: 'buy_now' | 'follow_up', prompt: string) => void;

const FOLLOW_UP_CHARACTERS = 600;

export default function ShoppingCard({ card, at, mode }: ResultCardProps<'shopping'>) {
  const { reports } = useClient();
  const cardAsk = useCardAsk();
  const { ShoppingStage } = useFeatureViews();
  const stage = useCardStage<string | null>();
  const picks = useMemo(() => picksOf(card), [card]);
  const [first] = picks;
  if (!first) return null;

  const ask: Ask | null =
    mode === 'ask' && cardAsk
      ? (action, prompt) => {
          reports.reportShoppingCardAction({ action, surface: 'card', agentId: at.agentId });
          cardAsk(prompt);
        }
      : null;
  const open = ({ id }: ProductView, invoker: HTMLElement) => stage.open(id, invoker);
  return (
    <div className="tamb-shopping">
      {shoppingLayoutOf(picks.length) === 'single' ? (
        <ProductHeroCard
          product={first.product}
          actions={ask && <BuyNowActions pick={first} ask={ask} />}
          onOpen={(invoker) => open(first.product, invoker)}
        />
      ) : (
        <ProductResults
          products={picks.map(({ product }) => product)}
          verdict={card.compare?.verdict}
          onOpenProduct={open}
          onOpenAll={(invoker) => stage.open(null, invoker)}
        />
      )}
      {ask && <ShoppingFollowUps followUps={card.followUps} ask={ask} />}
      {stage.portal((shownId, close) => (
        <ShoppingStage {...{ card, at }} shownId={shownId ?? undefined} onClose={close} />
      ))}
    </div>
  );
}

interface ProductResultsProps {
  products: readonly ProductView[];
  verdict: string | undefined;
  onOpenProduct(product: ProductView, invoker: HTMLElement): void;
  onOpenAll(invoker: HTMLElement): void;
}

function ProductResults({ products, verdict, onOpenProduct, onOpenAll }: ProductResultsProps) {
  const say = useTranslate();
  const title = say(text.results, { count: products.length });
  const seeAll = (
    <Button variant="ghost" size="sm" onClick={({ currentTarget }) => onOpenAll(currentTarget)}>
      {say(text.seeAll)}
    </Button>
  );
  if (shoppingLayoutOf(products.length) === 'list')
    return (
      <CardFrame label={title}>
        <CardHeader
          title={title}
          subtitle={verdict && <span title={verdict}>{verdict}</span>}
          trailing={seeAll}
        />
        <CardRows>
          {products.map((product) => (
            <ProductRow
              key={product.id}
              product={product}
              onOpen={(invoker) => onOpenProduct(product, invoker)}
            />
          ))}
        </CardRows>
      </CardFrame>
    );
  return (
    <>
      <div className="tamb-shopping__heading">
        <KitText as="h3" level="heading3">
          {title}
        </KitText>
        <KitText level="label" color="tertiary" title={verdict} truncate>
          <bdi>{verdict}</bdi>
        </KitText>
        {seeAll}
      </div>
      <ProductCarousel label={title} {...{ products, onOpenProduct }} />
    </>
  );
}

function BuyNowActions({ pick: { source, variant, offer }, ask }: { pick: ShoppingPick; ask: Ask }) {
  const say = useTranslate();
  const purchase = useMemo(
    () => ({ product: source, selection: variant.options, offer }),
    [source, variant, offer],
  );
  const isSoldOut = isOutOfStock(offer);
  return (
    <>
      <CartControl purchase={purchase} look="label" />
      <Button variant="primary" disabled={isSoldOut} onClick={() => ask('buy_now', buyRequestText(purchase))}>
        {say(isSoldOut ? text.outOfStock : text.buyNow)}
      </Button>
    </>
  );
}

function ShoppingFollowUps({ followUps, ask }: { followUps: Card['followUps']; ask: Ask }) {
  if (!followUps?.length) return null;
  return (
    <CardFollowUpRow>
      {followUps.map(({ label, prompt }, index) => {
        const sent = cleanRequestText(prompt, FOLLOW_UP_CHARACTERS);
        return (
          // The title shows what will be said in the user's name.
          <Button key={index} title={sent} onClick={() => ask('follow_up', sent)}>
            <KitText weight="medium" truncate>
              <bdi>{label}</bdi>
            </KitText>
          </Button>
        );
      })}
    </CardFollowUpRow>
  );
}

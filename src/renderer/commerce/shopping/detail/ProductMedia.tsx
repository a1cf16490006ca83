import { useRef, useState } from 'react';
import { ProductPhoto } from '../../../chat/cards/products/ProductImage.tsx';
import type { SelectedOptions } from '../../../chat/cards/shopping/variantImages.ts';
import type { TryOnKey } from '../../../client/lookups/shoppingTryOn.ts';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { scrollByWheel } from '../../../platform/behaviours/horizontalScroll.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import { useEnlargedPhoto } from '../photos/useEnlargedPhoto.tsx';
import { text as tryOnText } from '../try-on/messages.ts';
import { ReferencePhotoDialog } from '../try-on/ReferencePhotoDialog.tsx';
import { TryOnControl, TryOnProgress } from '../try-on/TryOnControl.tsx';
import { useTryOn } from '../try-on/useTryOn.ts';
import { useTryOnArm, useTryOnExposure } from '../try-on/useTryOnExposure.ts';

interface ProductMediaProps {
  agentId: string;
  title: string;
  /** Those of the chosen variant. */
  photos: readonly string[];
  selection: SelectedOptions;
  /** What the user has picked. `selection` can differ, since a lookup that knows more options may change it. */
  choice: string;
  /** Null for what can't be tried on. */
  tryOnKey: TryOnKey | null;
}

/** The product's photos, and the user wearing it. */
export function ProductMedia({ agentId, title, photos, selection, choice, tryOnKey }: ProductMediaProps) {
  const { say, locale } = useTexts();
  const hero = useRef<HTMLDivElement>(null);
  // Each choice begins with its own photo.
  const [shownKeys, setShownKeys] = useState<ReadonlyMap<string, string>>(new Map());
  const show = (key: string) => setShownKeys((keys) => new Map(keys).set(choice, key));
  const isOn = useTryOnArm() === 'on';
  useTryOnExposure(hero, tryOnKey !== null);
  const tryOn = useTryOn({ productKey: isOn ? tryOnKey : null, selection, onMade: show });

  const items = [
    ...photos.map((url) => ({ key: url, url, look: null })),
    ...(tryOn?.looks ?? []).map((look) => ({ key: look.id, url: look.src, look })),
  ];
  const index = Math.max(
    0,
    items.findIndex(({ key }) => key === shownKeys.get(choice)),
  );
  const shown = items[index];
  const altOf = (isLook: boolean) => (isLook ? say(tryOnText.look, { title }) : title);
  const enlarged = useEnlargedPhoto({
    agentId,
    photos: items.map(({ url }) => url),
    index,
    name: title,
    heroOf: () => hero.current?.querySelector('img') ?? null,
    onShow: (next) => items[next] && show(items[next].key),
  });

  return (
    <div className="tamb-product-detail__media">
      <div ref={hero} className="tamb-product-detail__hero">
        <ProductPhoto image={shown && { url: shown.url, alt: altOf(shown.look !== null) }} isHero />
        {tryOn?.making && <TryOnProgress making={tryOn.making} />}
        {shown && (
          <KitRoundIconButton
            className="tamb-product-detail__enlarge"
            variant="media"
            icon="arrows-expand-simple"
            aria-label={say(text.enlarge)}
            onClick={enlarged.enlarge}
          />
        )}
        {tryOn && <TryOnControl tryOn={tryOn} title={title} shown={shown?.look ?? null} />}
      </div>
      {items.length > 1 && (
        <div
          ref={scrollByWheel}
          className="tamb-product-detail__strip"
          role="group"
          aria-label={say(text.photos)}
        >
          {items.map(({ key, url, look }, at) => (
            <button
              key={key}
              type="button"
              aria-current={at === index || undefined}
              aria-label={
                look
                  ? altOf(true)
                  : say(text.showPhoto, {
                      number: (at + 1).toLocaleString(locale),
                      count: photos.length.toLocaleString(locale),
                    })
              }
              onClick={() => show(key)}
            >
              <ProductPhoto image={{ url, alt: '' }} />
            </button>
          ))}
        </div>
      )}
      {enlarged.overlay}
      {tryOn?.needsPhoto && (
        <ReferencePhotoDialog
          onSaved={() => tryOn.closePhotoDialog(true)}
          onClose={() => tryOn.closePhotoDialog(false)}
        />
      )}
    </div>
  );
}

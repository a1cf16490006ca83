import { type CSSProperties, useCallback, useState } from 'react';
import { productImageSampleUrlOf } from '../../../../contracts/host/siteImageAddresses.ts';
import { observeExtent } from '../../../platform/behaviours/observeExtent.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { ProductPicture } from '../shopping/shoppingFacts.ts';
import { createPictureAnalyses, usePictureAnalysis } from '../images/pictureAnalyses.ts';
import { samplePicture } from '../images/pixelGrid.ts';
import {
  analyzeImageFit,
  DEFAULT_IMAGE_FIT,
  FIT_GRID_SIDE,
  type ImageFit,
  type PhotoBox,
} from './imageFit.ts';
import './products.css';

/** A photo that is this much wider or taller than its frame would lose too much by filling it. */
const MOST_CROP_RATIO = 1.6;

const imageFits = createPictureAnalyses(async (url): Promise<ImageFit> => {
  const sample =
    url.startsWith('https:') && (await samplePicture(productImageSampleUrlOf(url), FIT_GRID_SIDE));
  return sample ? analyzeImageFit(sample.grid, FIT_GRID_SIDE, sample.aspect) : DEFAULT_IMAGE_FIT;
});

const useImageFit = (url: string): ImageFit => usePictureAnalysis(imageFits, url) ?? DEFAULT_IMAGE_FIT;

const insetOf = ({ top, right, bottom, left }: PhotoBox) =>
  `inset(${[top, 1 - right, 1 - bottom, left].map((fraction) => `${fraction * 100}%`).join(' ')})`;

interface ProductImageProps {
  src: string;
  alt: string;
  isHero?: boolean | undefined;
  onError?(): void;
}

/** Fills its frame in the way that suits the picture. */
function ProductImage({ src, alt, isHero, onError }: ProductImageProps) {
  const fit = useImageFit(src);
  const [aspect, setAspect] = useState<number>();
  const measure = useCallback(
    (image: HTMLImageElement) =>
      observeExtent(image, () =>
        setAspect(
          image.clientWidth && image.clientHeight ? image.clientWidth / image.clientHeight : undefined,
        ),
      ),
    [],
  );
  const isCropTooTight =
    fit.kind === 'crop' &&
    aspect !== undefined &&
    Math.max(fit.boxAspect / aspect, aspect / fit.boxAspect) > MOST_CROP_RATIO;
  const style = {
    objectFit: fit.kind === 'contain' || isCropTooTight ? 'contain' : 'cover',
    ...(fit.kind !== 'cover' && { background: fit.background }),
    ...(fit.kind === 'crop' && { objectViewBox: insetOf(fit.box) }),
  } as CSSProperties;
  return (
    <img
      {...{ src, alt, style, onError }}
      ref={fit.kind === 'crop' ? measure : undefined}
      decoding="async"
      draggable={false}
      referrerPolicy="no-referrer"
      data-image-fit={fit.kind}
      data-image-crop={fit.kind === 'crop' ? (isCropTooTight ? 'whole' : 'filled') : undefined}
      data-product-hero={isHero ? '' : undefined}
    />
  );
}

/** A frame of the size of its parent, with an icon where there is no picture to show. */
export function ProductPhoto({ image, isHero }: { image: ProductPicture | undefined; isHero?: boolean }) {
  const [failedUrl, setFailedUrl] = useState<string>();
  return (
    <span className="tamb-product-photo">
      {image && image.url !== failedUrl ? (
        <ProductImage
          key={image.url}
          src={image.url}
          alt={image.alt}
          isHero={isHero}
          onError={() => setFailedUrl(image.url)}
        />
      ) : (
        <Icon name="image" size="xl" color="quaternary" aria-hidden />
      )}
    </span>
  );
}

import { useState } from 'react';
import type { ShipmentCard } from '../../../../card-formats/shipments/shipment.ts';
import { productImageSampleUrlOf } from '../../../../contracts/host/siteImageAddresses.ts';
import { initialsOf } from '../../../platform/app-kit/avatar/initialsOf.ts';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { useFaviconAddress } from '../../links/linkPreviewFacts.ts';
import { createPictureAnalyses, usePictureAnalysis } from '../images/pictureAnalyses.ts';
import { samplePicture } from '../images/pixelGrid.ts';
import { ICON_GRID_SIDE, type IconFit, iconFitOf } from './iconFit.ts';

const BADGE_PX = 28;
const UNSAMPLED_PX = 16;
/** The circle that an icon's ink stays within. */
const INK_PX = 21;

export function MerchantLogo({ merchant: { name, url, logoUrl } }: { merchant: ShipmentCard['merchant'] }) {
  const [failedUrl, setFailedUrl] = useState<string>();
  const favicon = useFaviconAddress(url);
  const source =
    logoUrl && logoUrl !== failedUrl ? { src: logoUrl, onError: () => setFailedUrl(logoUrl) } : favicon;
  return (
    <span className="tamb-shipment__logo" aria-hidden>
      {source ? (
        <img key={source.src} {...source} alt="" draggable={false} referrerPolicy="no-referrer" />
      ) : (
        <KitText level="label" weight="semibold" color="secondary">
          {initialsOf({ name })}
        </KitText>
      )}
    </span>
  );
}

/** The pixels behind the favicon scheme are closed to scripts, so the site's icon is sampled as a product's picture is. */
const iconFits = createPictureAnalyses(async (siteUrl) => {
  const sample = await samplePicture(productImageSampleUrlOf(`${siteUrl}favicon.ico`), ICON_GRID_SIDE);
  return sample && iconFitOf(sample.grid, ICON_GRID_SIDE);
});

function iconPxOf(fit: IconFit | null | undefined): number {
  if (!fit) return UNSAMPLED_PX;
  return fit.kind === 'cover' ? BADGE_PX : Math.min(BADGE_PX, Math.round(INK_PX / fit.inkReach));
}

export function CarrierMark({ site }: { site: string }) {
  const siteUrl = `https://${site}/`;
  const favicon = useFaviconAddress(siteUrl);
  const fit = usePictureAnalysis(iconFits, siteUrl);
  if (!favicon) return <UnknownCarrierMark />;
  const px = iconPxOf(fit);
  return (
    <span
      className="tamb-shipment__mark"
      data-carrier-mark={fit?.kind ?? 'unsampled'}
      data-ink={fit?.kind === 'glyph' ? fit.ink : undefined}
      style={fit?.kind === 'tile' ? { background: fit.backdrop } : undefined}
    >
      <img {...favicon} alt="" width={px} height={px} draggable={false} referrerPolicy="no-referrer" />
    </span>
  );
}

export const UnknownCarrierMark = () => (
  <span className="tamb-shipment__mark" data-carrier-mark="unknown">
    <Icon name="paperplane" variant="filled" size="sm" />
  </span>
);

export const ShipmentDestinationMark = () => (
  <span className="tamb-shipment__mark" data-shipment-destination>
    <Icon name="house" size="sm" />
  </span>
);

import { useEffect, useState } from 'react';
import { isSvgDataUrl } from '../../../foundation/images/imageType.ts';
import { readImageRgba } from '../images/readImageRgba.ts';
import { classifyLogo, type LogoPlating } from './classifyLogo.ts';

export interface LoadedLogo {
  src: string;
  /** Unknown for a picture whose pixels the page may not read. */
  plating: LogoPlating | undefined;
}

/** Side of the raster that is analysed. */
const rasterSize = 48;
const capacity = 400;

interface KeptLogo {
  loading: Promise<LoadedLogo | null>;
  /** Null until it is there. */
  ready: LoadedLogo | null;
}

/** Lists show the same logos again and again. */
const logos = new Map<string, KeptLogo>();

function loadLogo(url: string): Promise<LoadedLogo | null> {
  const known = logos.get(url);
  if (known) return known.loading;
  if (logos.size >= capacity) logos.delete(logos.keys().next().value!);
  const kept: KeptLogo = { loading: read(url), ready: null };
  logos.set(url, kept);
  void kept.loading.then((logo) => {
    kept.ready = logo;
    // A failed load isn't kept, so that the next caller tries again.
    if (!logo) logos.delete(url);
  });
  return kept.loading;
}

async function read(url: string): Promise<LoadedLogo | null> {
  if (isSvgDataUrl(url)) return null;
  const image = await readImageRgba(url, rasterSize, 'anonymous');
  if (image.kind === 'read') {
    const aspect = image.naturalWidth / Math.max(1, image.naturalHeight) || 1;
    return { src: url, plating: classifyLogo({ rgba: image.rgba, size: rasterSize, aspect }) };
  }
  const plain = new Image();
  plain.src = url;
  return plain.decode().then(
    () => ({ src: url, plating: undefined }),
    () => null,
  );
}

/** Null while the logo loads, and when it can't be had. */
export function useLogo(url: string | undefined): LoadedLogo | null {
  const [loaded, setLoaded] = useState<{ url: string; logo: LoadedLogo | null }>();
  useEffect(() => {
    if (!url) return;
    let isWanted = true;
    void loadLogo(url).then((logo) => isWanted && setLoaded({ url, logo }));
    return () => {
      isWanted = false;
    };
  }, [url]);
  if (!url) return null;
  // One that was shown before is there at once, without the letter that stands in for it.
  return loaded?.url === url ? loaded.logo : (logos.get(url)?.ready ?? null);
}

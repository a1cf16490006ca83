import { useEffect, useState } from 'react';
import { isDrawingData } from '../../../foundation/images/imageType.ts';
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

/** Lists show the same logos again and again. */
const logos = new Map<string, Promise<LoadedLogo | null>>();

function loadLogo(url: string): Promise<LoadedLogo | null> {
  const kept = logos.get(url);
  if (kept) return kept;
  if (logos.size >= capacity) logos.delete(logos.keys().next().value!);
  const loading = read(url);
  logos.set(url, loading);
  // A failed load isn't kept, so that the next caller tries again.
  void loading.then((logo) => logo ?? logos.delete(url));
  return loading;
}

async function read(url: string): Promise<LoadedLogo | null> {
  if (isDrawingData(url)) return null;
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
  return loaded && loaded.url === url ? loaded.logo : null;
}

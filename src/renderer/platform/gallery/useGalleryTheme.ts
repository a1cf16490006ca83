import { useResolvedTheme } from '../theme/useResolvedTheme.ts';

/** For sections of a kit that is told the theme, since it knows nothing of the page around it. */
export const useGalleryTheme = useResolvedTheme;

import { Icon } from '../platform/ui-kit/icon/Icon.tsx';

/** Stands where pressing a page's title or text begins to change it. */
export const PencilGlyph = () => (
  <Icon name="pencil" size="sm" color="tertiary" className="tamb-page-pencil" />
);

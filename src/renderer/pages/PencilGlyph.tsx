import { Icon } from '../platform/ui-kit/icon/Icon.tsx';

/** Shows that pressing a page's title or text begins to edit it. */
export const PencilGlyph = () => (
  <Icon name="pencil" size="sm" color="tertiary" className="tamb-page-pencil" />
);

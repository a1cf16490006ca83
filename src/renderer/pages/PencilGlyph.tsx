import { Icon } from '../platform/ui-kit/icon/Icon.tsx';

/** Stands where pressing a page's title or text begins to change it. */
export const PencilGlyph = () => <Icon name="pencil" size="sm" className="tamb-page-pencil" />;

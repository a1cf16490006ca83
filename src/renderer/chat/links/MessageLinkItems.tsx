import { lazyModule } from '../../platform/lazyModule.tsx';
import { LINK_CARD_GAP_PX, type LinkItems, linkItemsHeight } from './linkItems.ts';
import './links.css';

const LinkItemList = lazyModule(() => import('./LinkItemList.tsx')).component(
  (module) => module.LinkItemList,
);

/** Reserves its height before the cards' code has loaded. */
export const MessageLinkItems = ({ leadIn, ...list }: LinkItems) => (
  <div
    className="tamb-message-link-items"
    data-find-skip="card"
    style={{ height: linkItemsHeight(list), marginBlockStart: leadIn ? LINK_CARD_GAP_PX : 0 }}
  >
    <LinkItemList {...list} />
  </div>
);

import { lazyModule } from '../../platform/lazyModule.tsx';

export const LazyMarketplaceControl = lazyModule(() => import('./MarketplaceControl.tsx')).component(
  (module) => module.MarketplaceControl,
);

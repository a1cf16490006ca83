import { lazyModule } from '../../platform/lazyModule.tsx';

export const LazyAboutDialog = lazyModule(() => import('./AboutDialog.tsx')).component(
  (module) => module.AboutDialog,
);

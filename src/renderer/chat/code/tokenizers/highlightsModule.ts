import { lazyModule } from '../../../platform/lazyModule.tsx';

export const highlightsModule = lazyModule(() => import('./highlights/highlightsTokenizer.ts'));

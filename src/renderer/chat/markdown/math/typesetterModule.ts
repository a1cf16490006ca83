import { lazyModule } from '../../../platform/lazyModule.tsx';

/** The typesetter stays out of the chat's first paint. */
export const typesetterModule = lazyModule(() => import('./typesetter.ts'));

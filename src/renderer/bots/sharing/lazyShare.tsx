import { lazyModule } from '../../platform/lazyModule.tsx';

const control = lazyModule(() => import('./control/ShareControl.tsx'));
const state = lazyModule(() => import('./control/BotShareStateLine.tsx'));

export const LazyShareControl = control.component((module) => module.ShareControl);

export const LazyHeaderShare = control.component((module) => module.HeaderShare);

export const LazyBotShareStateLine = state.component((module) => module.BotShareStateLine);

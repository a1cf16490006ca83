import { lazyComponent } from '../../platform/lazyModule.tsx';

/** Mount it to open the editor; its code is fetched then. */
export const LazyAvatarEditor = lazyComponent(() => import('./AvatarEditor.tsx'), 'avatar-editor').component(
  (module) => module.AvatarEditor,
);

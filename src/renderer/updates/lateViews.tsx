import { type ComponentType, createElement, useEffect } from 'react';
import { useClient } from '../client/useClient.tsx';
import { reportOutcome } from '../platform/errorReports.ts';
import { lazyModule } from '../platform/lazyModule.tsx';
import { useStore } from '../platform/stores/useStoreSelector.ts';
import { scheduleTask } from '../platform/timing/scheduleTask.ts';
import { tellWhetherTyped } from './typedElsewhere.ts';

const views = lazyModule(() => import('./views.ts'));

/** Shows nothing until `UpdateNotices` has brought code and stores. */
const late = <Props extends object>(
  select: (module: typeof import('./views.ts')) => ComponentType<Props>,
): ComponentType<Props> =>
  function LateUpdateView(props) {
    const module = useStore(views.loaded);
    const stores = useStore(useClient().updates.loaded);
    return module && stores && createElement(select(module), props);
  };

export const UpdateDot = late((module) => module.UpdateDot);
export const UpdatePill = late((module) => module.UpdatePill);
export const UpdateMenuItem = late((module) => module.UpdateMenuItem);
const Notices = late((module) => module.UpdateNotices);

/** Each window has one. It loads all about updates once the start is over. */
export function UpdateNotices() {
  const { updates, unsentAnswers, typedForms } = useClient();
  // At once, since somebody may type into a form before all the rest is there.
  useEffect(
    () => tellWhetherTyped(() => unsentAnswers.hasAny() || typedForms.hasAny()),
    [unsentAnswers, typedForms],
  );
  useEffect(
    () =>
      scheduleTask('warm-up', () => {
        reportOutcome('updates', Promise.all([updates.preload(), views.preload()]));
      }),
    [updates],
  );
  return <Notices />;
}

import { type Attributes, type ComponentType, createElement } from 'react';
import { lazyModule } from './lazyModule.tsx';

/**
 * A dialog or notice that appears by itself, wherever in the window the user is. A feature brings its own by exporting
 * `windowParts` from a `windowParts.ts` at the top of its folder. That file loads with the window, so it should import
 * little.
 */
export interface WindowPart {
  /** Is there for as long as an account is signed in, and mostly shows nothing. */
  Part: ComponentType;
  /** `banner`: in the frame, above the chat. All others lie over the window, or tell something in a toast. */
  place?: 'banner';
  /** A chat's own window goes without it. */
  isMainWindowOnly?: boolean;
}

interface LatePart<Props extends object> extends Omit<WindowPart, 'Part'> {
  /** A hook that returns the view's props, or nothing while the view isn't shown. */
  useShown(): (NoInfer<Props> & Attributes) | null | false;
  /** Fetches the view when it is first shown. */
  load(): Promise<ComponentType<Props>>;
}

export function windowPart<Props extends object>({ useShown, load, ...rest }: LatePart<Props>): WindowPart {
  const View = lazyModule(load).component((view) => view);
  function Part() {
    const props = useShown();
    return props && createElement(View, props);
  }
  return { ...rest, Part };
}

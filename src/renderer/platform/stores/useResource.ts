import { use } from 'react';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { createResourceSuspenseBinding, type ResourceSuspenseBinding } from './resourceSuspense.ts';
import { useStoreSelector } from './useStoreSelector.ts';

const bindings = new WeakMap<object, unknown>();

function bindingOf<T>(resource: Resource<T>): ResourceSuspenseBinding<T> {
  const known = bindings.get(resource) as ResourceSuspenseBinding<T> | undefined;
  if (known) return known;
  const binding = createResourceSuspenseBinding(resource);
  bindings.set(resource, binding);
  return binding;
}

/** What a component needs of a resource. It suspends until the resource has settled for the first time. */
export function useResource<T, V>(
  resource: Resource<T>,
  select: (state: ReadState<T>) => V,
  equals: (a: V, b: V) => boolean = structuralEquals,
): V {
  const binding = bindingOf(resource);
  const { promise, selection } = useStoreSelector(binding, binding.pick(select), binding.same(equals));
  const state = use(promise);
  return selection ? selection.value : select(state);
}

import { use } from 'react';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { ResourceSuspenseBinding } from './resourceSuspenseBinding.ts';
import { useStoreSelector } from './useStoreSelector.ts';

const bindings = new WeakMap<object, unknown>();

function bindingOf<T>(resource: Resource<T>): ResourceSuspenseBinding<T> {
  const known = bindings.get(resource) as ResourceSuspenseBinding<T> | undefined;
  const binding = known ?? new ResourceSuspenseBinding(resource);
  bindings.set(resource, binding);
  return binding;
}

/** What a component needs of a resource. It suspends until the resource has been read, and not while it is read again. */
export function useSettledResource<T, V>(
  resource: Resource<T>,
  select: (state: ReadState<T>) => V,
  equals: (a: V, b: V) => boolean = structuralEquals,
): V {
  const binding = bindingOf(resource);
  const view = useStoreSelector(binding, binding.pick(select), binding.same(equals));
  if ('error' in view) throw view.error;
  return view.selected ? view.selected.value : select(use(view.promise));
}

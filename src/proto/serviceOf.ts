import type { DescMethod, DescService } from '@bufbuild/protobuf';
import type { GenService, GenServiceMethods } from '@bufbuild/protobuf/codegenv2';

type MethodsOf<S> = S extends GenService<infer M> ? M : never;
type Joined<S extends readonly unknown[]> = S extends readonly [infer First, ...infer Rest]
  ? MethodsOf<First> & Joined<Rest>
  : unknown;
type ServiceOf<S extends readonly unknown[]> =
  Joined<S> extends infer M extends GenServiceMethods ? GenService<M> : never;

/** One service under its real name, made of the families' method lists: a process loads only the families it names. */
export function serviceOf<S extends readonly DescService[]>(typeName: string, ...families: S): ServiceOf<S> {
  const service = {
    kind: 'service',
    typeName,
    name: typeName.slice(typeName.lastIndexOf('.') + 1),
    methods: [] as DescMethod[],
    method: {} as Record<string, DescMethod>,
  };
  for (const method of families.flatMap((family) => family.methods)) {
    const own = Object.create(method, { parent: { value: service } }) as DescMethod;
    service.methods.push(own);
    service.method[own.localName] = own;
  }
  return service as unknown as ServiceOf<S>;
}

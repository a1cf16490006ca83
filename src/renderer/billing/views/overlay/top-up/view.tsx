import type { EntrypointViewProps } from '../../../../platform/navigation/catalog/entrypoint.ts';
import { useNavigation } from '../../../../platform/navigation/views/NavigationProvider.tsx';
import { TopUpModalHost } from '../../../TopUpModalHost.tsx';
import type { TopUpParams } from './entrypoint.ts';

export default function TopUpView({ link: { params } }: EntrypointViewProps<TopUpParams>) {
  const navigation = useNavigation();
  return params && <TopUpModalHost view={params.view} onDismiss={() => navigation.pop('overlay')} />;
}

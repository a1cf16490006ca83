import { useNavigation } from '../../../../platform/navigation/views/NavigationProvider.tsx';
import { SharedBotsBrowseDialog } from '../../../browse/SharedBotsBrowse.tsx';

export default function SharedBotsView() {
  const navigation = useNavigation();
  return <SharedBotsBrowseDialog onClose={() => navigation.pop('overlay')} />;
}

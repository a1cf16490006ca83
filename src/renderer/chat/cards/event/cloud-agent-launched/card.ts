import { declareTranscriptCard } from '../../../../platform/navigation/declareTranscriptCard.ts';
import { LAUNCH_CARD_PX } from '../../../cloud-agents/launchHeights.ts';

export default declareTranscriptCard({ placeholderHeight: LAUNCH_CARD_PX, frame: 'message' });

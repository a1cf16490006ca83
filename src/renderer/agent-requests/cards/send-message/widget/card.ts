import { declareTranscriptCard } from '../../../../platform/navigation/declareTranscriptCard.ts';

export default declareTranscriptCard({ placeholderHeight: 230, frame: 'message' });

import { declareTranscriptCard } from '../../../../platform/navigation/declareTranscriptCard.ts';

export default declareTranscriptCard({ placeholderHeight: 102, frame: 'message' });

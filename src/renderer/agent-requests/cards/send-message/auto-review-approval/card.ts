import { declareTranscriptCard } from '../../../../platform/navigation/declareTranscriptCard.ts';

export default declareTranscriptCard({ placeholderHeight: 218, frame: 'message' });

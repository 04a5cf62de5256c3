export { UseCaseStory, type UseCaseStoryProps } from './UseCaseStory.tsx';

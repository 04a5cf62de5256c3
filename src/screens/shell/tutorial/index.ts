export { Tutorial } from './Tutorial.tsx';

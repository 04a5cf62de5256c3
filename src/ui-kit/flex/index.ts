export { Flex } from './Flex.tsx';

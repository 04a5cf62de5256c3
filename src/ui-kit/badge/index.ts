export { Badge, type BadgeProps, type BadgeSize } from './Badge.tsx';

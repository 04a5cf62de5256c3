export {
  DEFAULT_MAX_PRICE_IN_KOPECKS,
  getUiKitConfig,
  UiKitProvider,
  useMaxPrice,
  useUiKitConfig,
} from './UiKitProvider.tsx';

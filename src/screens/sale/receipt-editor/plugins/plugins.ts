import { registerPlugin } from '../session/bound-plugin.ts';
import { DescriptionPlugin } from './description/DescriptionPlugin.ts';
import { PricingPlugin } from './pricing/PricingPlugin.ts';
import { QuantityPlugin } from './quantity/QuantityPlugin.ts';

/** In this order they build the position: each sees what those before it have put in. */
export const plugins = [QuantityPlugin, PricingPlugin, DescriptionPlugin].map(registerPlugin);

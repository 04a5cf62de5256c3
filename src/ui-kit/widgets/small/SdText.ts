import { styled } from '../../legacy/styles/styled.tsx';

/** Text on the customer's display. */
export const SdText = styled('span', {
  variants: {
    variant: {
      title: { fontSize: 22, lh: '24px', fontWeight: 400 },
      price: { fontSize: 22, lh: '26px', fontWeight: 700 },
      bigPrice: { fontSize: 40, lh: '48px', fontWeight: 700 },
      description: { fontSize: 20, lh: '24px', fontWeight: 400 },
      bigDescription: { fontSize: 32, lh: '48px', fontWeight: 400 },
      smallText: { fontSize: 16, lh: '24px' },
    },
  },
});

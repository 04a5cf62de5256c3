/** The oldest set of values; the list of cashiers reads its row colour. */
export const theme = {
  colors: {
    gray: '#55595c',
    grayDark: '#373a3c',
    grayLight: '#818a91',
    dustyBLue: '#b0e1f7',
    rowHoverColor: '#f3fffd',
    bodyColor: 'rgba(0, 0, 0, .87)',
    additionalColor: '#25C4CB',
    alertInfoColor: '#ff6d00',
    warningColor: '#ff9a07',
    secondaryColor: '#1E9DD8',
    btnSecondaryBg: '#F57D01',
    btnSecondaryColor: '#fff',
  },
  states: { cursorDisabled: 'not-allowed' },
  sizes: { borderRadius: '3px', borderRadiusSm: '.2rem', borderRadiusLg: '.3rem' },
  media: { breakpoints: { xs: '544px', sm: '767px', md: '991px', lg: '1199px' } },
} as const;

import type { ViewStyle } from 'react-native';

/** How far the surface of a row reaches out on either side, so that its words stand in line with the title. */
export const ROW_REACH = 16;

/** The column of a list in a bottom sheet. It is wider than the texts above it by `ROW_REACH` on either side. */
export const sheetRows: ViewStyle = { marginHorizontal: -ROW_REACH };

/** A row in that column, or any other surface that is as wide. */
export const sheetRow: ViewStyle = {
  flexDirection: 'row',
  alignItems: 'center',
  gap: 12,
  minHeight: 52,
  paddingHorizontal: ROW_REACH,
  paddingVertical: 8,
  borderRadius: 20,
};

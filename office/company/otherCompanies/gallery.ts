import type { OtherCompany } from './otherCompany';

export const gallery: OtherCompany = {
  name: 'Lantern Fine Art, a store for works of art',
  settings: {
    InventoryDefaultType: 'Actual',
    InventoryUseBarcodes: 'Yes',
    InventoryCheckOffByContainer: 'Yes',
    SingleCheckOffByDiary: 'Yes',
    ExtraObjectInfoSettings: 'Yes',
    SearchObjectsByClientRef: 'Yes',
  },
  parameters: { UpliftName: 'Collection', StorageName: 'Art store' },
  hasZerosForEmpty: true,
  codes: [{ ctype: 'Paragraph', ccode: 'TavuReportHeader', ccomments: 'Lantern Fine Art\n3 Quay Street, Westerby' }],
};

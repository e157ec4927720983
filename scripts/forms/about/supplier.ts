/** The contact details of the company that makes the app. They are reserved for examples, so they reach nobody. */
export const supplier = {
  website: 'https://support.brantlow.example',
  offices: [
    { region: 'Europe', address: '4 Wharf Road\nHallbrook HB2 7LN\nUnited Kingdom', phone: '+44 20 7946 0142' },
    { region: 'North America', address: '210 Ferry Street\nWesterby, OR 97001\nUSA', phone: '+1 503 555 0142' },
    { region: 'Asia Pacific', address: '18 Quay Lane\nPort Ellis NSW 2001\nAustralia', phone: '+61 2 5550 0142' },
  ],
};

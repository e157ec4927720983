/** The last line of a printed page: English, German. */
export default `
Page|Seite
of|von
Printed by Tavu on|Gedruckt mit Tavu am
`;

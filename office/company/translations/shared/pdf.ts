/** The last line of a printed page. */
export default `
Page|Seite
Printed by Tavu on|Gedruckt mit Tavu am
MMMM DD YYYY|DD.MM.YYYY
`;

/** The last line of a printed page: English, German. */
export default `
Page|Seite
Printed by Tavu on|Gedruckt mit Tavu am
MMMM DD YYYY|DD.MM.YYYY
This has changed since it was signed. Which paper do you want?|Dies hat sich seit der Unterschrift geändert. Welches Papier möchten Sie?
As it was signed|Wie unterschrieben
As it is now|Wie es jetzt ist
This has changed since it was signed. Which paper do you want?|Dies hat sich seit der Unterschrift geändert. Welches Papier möchten Sie?
As it was signed|Wie unterschrieben
As it is now|Wie es jetzt ist
`;

/** The Print screen, and what every report has: English, German. */
export default `
Print|Drucken
Local|Auf dem Gerät
Server|Vom Büro
Saved|Gespeichert
Parameters|Angaben
Report Preview|Vorschau des Berichts
Origin Details|Beladestelle
Destination Details|Entladestelle
Salesperson|Verkauf
Move Manager|Umzugsleitung
Surveyed|Besichtigt
Signatures|Unterschriften
Quote Acceptance|Annahme des Angebots
Client Signature|Unterschrift des Kunden
Crew Signature|Unterschrift des Teams
Surveyor Signature|Unterschrift des Besichtigers
Cannot Generate Report|Bericht nicht möglich
This report is inactive|Dieser Bericht ist nicht aktiv
Sync First|Zuerst abgleichen
No report has been saved yet.|Es ist noch kein Bericht gespeichert.
The office has set up no such reports.|Das Büro hat keine solchen Berichte eingerichtet.
`;

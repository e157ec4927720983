/** The page "Print", and what every report has. */
export default `
%1 Attached|Anbei: %1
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
Docket|Arbeitsschein
Quotation|Angebot
Staff Signature|Unterschrift des Mitarbeiters
The PDF of this report could not be made. Please try again.|Das PDF dieses Berichts ließ sich nicht erstellen. Bitte versuchen Sie es noch einmal.
Would you like to email this report?|Möchten Sie diesen Bericht per E-Mail senden?
Email Report?|Bericht senden?
No report is chosen. Please choose one under "Print".|Es ist kein Bericht gewählt. Bitte wählen Sie einen unter „Drucken“.
Emailing Report|Bericht wird gesendet
There are outstanding changes on this job. You must sync this job back to Brantlow to get an up to date report.|Dieser Auftrag hat Änderungen, die nicht gesendet sind. Für einen aktuellen Bericht müssen Sie ihn mit Brantlow abgleichen.
Sync back to Brantlow?|Mit Brantlow abgleichen?
The office did not send the report. Please try again.|Das Büro hat den Bericht nicht geschickt. Bitte versuchen Sie es noch einmal.
Job summary|Übersicht des Auftrags
Survey summary|Übersicht der Besichtigung
Sign-off|Abnahme
Inventory as packed|Umzugsgut wie gepackt
Checked items|Abgehakte Stücke
Values for the insurance|Werte für die Versicherung
Delivery receipt|Lieferschein
Storage contract|Lagervertrag
Hours of the crew|Stunden des Teams
Feedback about the app|Rückmeldung zur App
Condition of an object|Zustand eines Objekts
Inventory (made by the office)|Umzugsgut (vom Büro erstellt)
Group By|Gruppieren nach
Saved reports|Gespeicherte Berichte
Cannot Load File|Datei nicht geladen
A part of this report could not be read, so no PDF is made of it. Please open it again.|Ein Teil dieses Berichts ließ sich nicht lesen, deshalb gibt es kein PDF. Bitte öffnen Sie ihn noch einmal.
Job %1 is not on this device. Please go back and check its number.|Auftrag %1 ist nicht auf diesem Gerät. Bitte gehen Sie zurück und prüfen Sie die Nummer.
This report needs a job. Please choose one first.|Dieser Bericht braucht einen Auftrag. Bitte wählen Sie zuerst einen.
`;

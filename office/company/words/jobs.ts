/** The job search and the pages of a job: English, German. */
export default `
Job Search|Auftragssuche
Tomorrow|Morgen
Week|Woche
This Week|Diese Woche
Last Week|Letzte Woche
Next Week|Nächste Woche
Sort|Sortieren
Sort by Number|Nach Nummer
Sort by Name|Nach Name
Sort by Survey Date & Time|Nach Besichtigungstermin
No Records|Keine Einträge
No Jobs match the current search criteria|Zu dieser Suche gibt es keinen Auftrag
Out of date|Veraltet
Open %1|%1 öffnen
Call %1|%1 anrufen
The jobs could not be refreshed.|Die Aufträge konnten nicht aktualisiert werden.
Job %1 Added.|Auftrag %1 angelegt.
Edit Job|Auftrag bearbeiten
Edit Notes|Notizen bearbeiten
Information|Angaben
Billing Details|Rechnung an
Uplift|Beladestelle
Delivery|Entladestelle
Origin|Herkunft
Destination|Ziel
Client|Kunde
First Name|Vorname
Last Name|Nachname
Line 1|Zeile 1
Line 2|Zeile 2
Suburb|Ort
Country|Land
Post|PLZ
Access|Zugang
Distance|Entfernung
Branch|Niederlassung
Surveyor|Besichtiger
Survey Date|Besichtigt am
Survey Time|Besichtigt um
Move Mgr|Betreuer
Insured By|Versichert durch
Crew|Team
Internal|Intern
Crew Notes|Notizen fürs Team
Internal Notes|Interne Notizen
Crew (Append)|Team (Ergänzung)
Internal (Append)|Intern (Ergänzung)
Show Internal Notes|Interne Notizen zeigen
Hide Internal Notes|Interne Notizen verbergen
No notes yet.|Noch keine Notizen.
Address book|Adressbuch
Additional Addresses|Weitere Adressen
This job has no further addresses.|Dieser Auftrag hat keine weiteren Adressen.
Nothing of this kind has been entered for the job.|Dazu ist für den Auftrag nichts eingetragen.
Vehicles|Fahrzeuge
Labour|Personal
Charges|Kosten
Estimated Inventory|Geschätztes Umzugsgut
Actual Inventory|Tatsächliches Umzugsgut
Waybills|Frachtbriefe
Waybill Search|Frachtbriefsuche
Waybill Details|Frachtbrief
No Waybills|Keine Frachtbriefe
No Waybills match the current search criteria|Zu dieser Suche gibt es keinen Frachtbrief
Sales Followup|Offene Angebote
Update Status|Status ändern
No job is waiting for a decision.|Kein Auftrag wartet auf eine Entscheidung.
`;
